import { showTimeYMD1 } from '@/common/util'
import { storage } from '@/platform/storage'
import type { SignType, Tap } from './workDay'

const KEY = 'unansweredClockIns'
const all = () => storage.get<Record<string, Tap>>(KEY) ?? {}

/** The user's last tap of today that got no answer, if it was for this: the server may have it. */
export function lostTap(userno: string, signType: SignType): Tap | undefined {
  const tap = all()[userno]
  const isToday = tap?.record.time.startsWith(showTimeYMD1())
  return isToday && tap.signType === signType ? tap : undefined
}

export const rememberLost = (userno: string, tap?: Tap): void =>
  storage.remember(KEY, { ...all(), [userno]: tap })
