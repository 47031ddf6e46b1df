import { DatabaseError } from './DatabaseError'

export const FULL = 13
const DISK = 10

/** A database that can't write has hardly ever another reason. */
export const isPhoneFull = (error: unknown): boolean =>
  error instanceof DatabaseError
    ? [FULL, DISK].includes(error.code & 0xff)
    : error instanceof DOMException && error.name === 'QuotaExceededError'

let tell = (): void => {}

/** Told whenever something finds no room on the phone. */
export const onPhoneFull = (run: typeof tell): void => void (tell = run)

export function lookForRoom(error: unknown): void {
  if (isPhoneFull(error)) tell()
}
