import { text } from '@/common/stored'
import { storedText } from '@/platform/storage'

/** What came of sending. */
export interface Sent {
  taken: number
  /** Rows that the server hasn't got, and why. */
  left: { rowid: number; name: string; reason: string }[]
  /** Whom the server named as refused. One who isn't `left` was never sent, and nobody knows who is meant. */
  named: string[]
  /** Colleagues whose rows the server takes from nobody else: those wait until they sign in. */
  awaited: string[]
  /** The last words of the server, or about the network. */
  message: string
  /** Packets in a row of which nobody knows whether the server did its work. */
  unanswered: number
  /** What comes after had better wait: for a network, for a login, or because it builds on what was refused. */
  stop: boolean
}

export const nothingSent = (): Sent => ({
  taken: 0,
  left: [],
  named: [],
  awaited: [],
  message: '',
  unanswered: 0,
  stop: false,
})

/** What is said of a colleague's row that the server takes only from himself. */
export const onlyFrom = (colleague: string) => `须由工号${colleague}本人登录后上传`

/** Why a row was refused. That only the user himself can send it is no fault of it. */
export function refusalOf({ refusal }: { refusal?: unknown }): string {
  const reason = text(refusal)
  return reason === onlyFrom(storedText('userno')) ? '' : reason
}

/** The server has refused it only together with others, and nobody knows whether it would take it alone. */
export const isRefusedWithOthers = ({ refusal }: { refusal?: unknown }) => refusal === ''
