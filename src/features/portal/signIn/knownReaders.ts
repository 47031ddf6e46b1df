import { text } from '@/common/stored'
import { storage } from '@/platform/storage'
import type { LoginPayload } from '@/store/user'

type Known = Pick<LoginPayload, 'userno' | 'ltdno' | 'deptno'>

const KEY = 'knownReaders'
const all = () => storage.get<Record<string, Known>>(KEY) ?? {}

/** Who an account was the last time that the business server named him. */
export const knownReader = (account: string): LoginPayload | undefined =>
  Object.hasOwn(all(), account) ? all()[account] : undefined

export function rememberReader(account: string, { userno, ltdno, deptno }: LoginPayload): void {
  storage.set(KEY, { ...all(), [account]: { userno: text(userno), ltdno, deptno } })
}
