import { goOnWithoutLogin } from '@/http/loginState'
import { confirm } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { networkType } from '@/platform/network'
import { isTaken, useUser } from '@/store/user'
import { forgetMenus } from '../menus/useMenus'

const LOGIN = '/pages/user/login'
export const NO_WAY_BACK = '没有网络时，退出后无法再次登录'

export function logOut(): Promise<void> {
  useUser().logout()
  forgetMenus()
  return navigation.relaunch(LOGIN)
}

/** The key that signs out. Without a network a tap that missed another key would end the day's work. */
export async function leave(): Promise<void> {
  const question = { title: '是否退出登录？', content: NO_WAY_BACK }
  if (networkType() !== 'none' || (await confirm(question))) await logOut()
}

/** Leads to the login page after a server has refused the login. */
export function endLogin(): Promise<void> {
  const expired = isTaken() ? 1 : undefined // else nothing has run out
  useUser().runOut()
  return navigation.relaunch(LOGIN, { expired })
}

/** For whoever is here without a login and wants one now. */
export const signInAgain = (): Promise<void> =>
  navigation.relaunch(LOGIN, { expired: isTaken() ? 1 : undefined })

/** Leads back to work without a login: in the field there may be no network, and the day's tasks lie on the phone. */
export function goOn(): Promise<void> {
  goOnWithoutLogin()
  return navigation.relaunch('/pages/newPages/home/index')
}
