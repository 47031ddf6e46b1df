import { storage } from '@/platform/storage'

const KEY = 'inspectionEndsInDoubt'
const all = () => storage.get<Record<string, string[]>>(KEY) ?? {}

/** The remarks with which this inspection was ended without an answer: the server may have any of them. */
export const remarksInDoubt = (checkid: string): string[] => all()[checkid] ?? []

export const noteInDoubt = (checkid: string, remarks?: string[]): void =>
  storage.remember(KEY, { ...all(), [checkid]: remarks })
