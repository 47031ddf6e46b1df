import { noteWhyNameless } from '@/http/mis'
import { toast } from '@/platform/dialogs'
import { networkType, onNetwork } from '@/platform/network'
import { storedText } from '@/platform/storage'
import { useUser, type LoginPayload } from '@/store/user'
import type { Attempt } from './attempt'
import { askBusiness } from './businessSteps'
import { rememberReader } from './knownReaders'

const EVERY = 30_000

let giveUp = () => {}

/** The user as the store keeps him: numbers from the business server where it gave any, else from the platform. */
export function whoSignedIn({ record, reader }: Attempt): LoginPayload {
  if (!record) return reader!
  return {
    // The platform's id can't stand in for the staff number: every download would be refused.
    userno: reader?.userno ?? '',
    username: record.username || reader?.username,
    ltdno: reader?.ltdno || record.ltdno,
    deptno: reader?.deptno,
  }
}

/** Tells why there is no new staff number, and what the user can do without it. */
function tellWhy(attempt: Attempt): void {
  const { refusal } = attempt
  const { userno } = whoSignedIn(attempt)
  const until = refusal ? '重新登录前' : '恢复前'
  const words = userno ? `先使用上次的工号${userno}` : `${until}不能下载和上传`
  toast(`${refusal || '业务系统暂时无法连接'}\n${words}`, { duration: 4000 })
  noteWhyNameless(refusal)
}

/**
 * For a user who came in although the business server gave no staff number: asks it until it answers or he signs out.
 * After a refusal the app stops asking, since a server may lock an account that fails too often.
 */
export function nameReaderLater(attempt: Attempt): void {
  giveUp()
  tellWhy(attempt)
  if (attempt.refusal) return

  let asking = false
  const ask = async () => {
    if (storedText('token') !== attempt.token) return giveUp()
    if (asking || networkType() === 'none') return
    asking = true
    const { reader, refusal } = await askBusiness(attempt)
    asking = false
    if (storedText('token') !== attempt.token || !(reader || refusal)) return
    giveUp()
    if (!reader) return tellWhy({ ...attempt, refusal })
    rememberReader(attempt.account, reader)
    const named = whoSignedIn({ ...attempt, reader })
    useUser().login(named)
    toast(`业务系统已连接，工号${named.userno}`)
  }
  const timer = setInterval(ask, EVERY)
  const stopWatching = onNetwork(ask)
  giveUp = () => {
    clearInterval(timer)
    stopWatching()
  }
}
