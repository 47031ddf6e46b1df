import { loginByCode, loginByMessenger, type WebUser } from '@/api/webEntry'
import { Problem } from '@/common/problemText'
import { text } from '@/common/stored'
import { settings } from '@/config/settings'
import { thisArea } from '@/config/thisArea'
import { failureText } from '@/http/failure'
import { fullAddress } from '@/platform/device'
import { toast } from '@/platform/dialogs'
import { messenger } from '@/platform/messenger'
import { storage, storedText } from '@/platform/storage'
import { isTaken } from '@/store/user'
import { getRequestParams } from './requestParams'

/** Learns who opens the page; without an answer the identity of an earlier visit stays. */
export type Road = () => Promise<WebUser | undefined>

export const byCode: Road = async () => {
  const { code, state } = getRequestParams(fullAddress())
  const reply = await loginByCode(code, state).catch(() => undefined)
  if (reply?.code !== 200 || !reply.data) return undefined
  const { ltdno, userno, username } = reply.data
  return { ltdno, userno, username }
}

const byMessenger: Road = async () => {
  await messenger.load(settings.messengerUrl)
  if (!messenger.isHost()) return undefined
  try {
    const reply = await loginByMessenger(await messenger.loginCode(thisArea.corpId ?? ''))
    if (reply.message !== '操作成功') throw new Problem(failureText({ data: reply }))
    const { ltdno, userno, cipher, username } = JSON.parse(text(reply.data)) as WebUser
    return { ltdno, userno, cipher, username }
  } catch (error) {
    toast(error instanceof Error ? error.message : JSON.stringify(error))
    return undefined
  }
}

/** The address alone says who it is. What it leaves out stays as it was. */
export const byAddress: Road = async () => {
  const { userNo, ltdNo } = getRequestParams(fullAddress())
  return { userno: userNo ?? storedText('userno'), ltdno: ltdNo ?? storedText('ltdno') }
}

/** The one that the utility has switched on; without it the stored identity counts. */
export function roadOfLists(): Road | undefined {
  if (thisArea.wxApplet) return byCode
  if (thisArea.ddlogin) return byMessenger
  return thisArea.webUrlLink ? byAddress : undefined
}

/** True when the road named somebody. Whoever has signed in by the app's own login isn't replaced by an address. */
export async function identify(road: Road): Promise<boolean> {
  const user = await road()
  if (!user) return false
  if (isTaken()) {
    const company = storedText('ltdno')
    refuseOther('工号', storedText('userno'), text(user.userno))
    if (company) refuseOther('公司', company, text(user.ltdno) || company)
  }
  for (const [key, value] of Object.entries(user)) storage.set(key, value)
  return true
}

/** Stops an address that names another user than the one who is signed in, even if he has no staff number yet. */
function refuseOther(what: string, signedIn: string, named: string): void {
  if (signedIn === named) return
  const here = signedIn ? what + signedIn : '其他用户'
  throw new Problem(`此地址属于${what}${named}，而本机已登录${here}。请先退出登录`)
}
