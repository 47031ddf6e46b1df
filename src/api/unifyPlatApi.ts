import { thisArea } from '@/config/thisArea'
import { pathPart } from '@/http/serverAddress'
import { RequestFailed } from '@/http/failure'
import { bodyOf } from '@/http/mis'
import { unifyPlatHttpUtil } from '@/http/unifyPlatHttpUtil'
import { storage, storedText } from '@/platform/storage'

/** The unified platform's answer to a message or menu request. */
export interface PlatformReply<T> {
  code?: number
  data?: T
}

export interface MessageRecord {
  id: string
  subject: string
  body: string
  read: boolean
  sendTime: string | null
  /** JSON text: what the message asks the user to open. */
  extParams?: string | null
  messageSource: string
}

export interface MessageGroup {
  /** The message source. */
  code: string
  /** How many of its messages are unread. */
  num: number
  label?: string
}

export interface MessagePage {
  records: MessageRecord[]
  total: number
}

export interface MenuEntry {
  menuName: string
  menuIcon?: string
  menuUrl: string
}

export interface MenuGroup {
  name: string
  menus: MenuEntry[]
}

/** The open work orders of one application. */
export interface Workorder {
  menu?: { menuName: string } | null
  appName?: string
  todo: number
  launch?: number
  done?: number
  todoUrl?: string
  launchUrl?: string
  doneUrl?: string
}

export interface NewsQuery {
  keywords: string
  messageSource: string
  size: number
  page: number
  terminal: 'APP'
}

export interface NewsRead {
  /** One message, or '' for every message of the source. */
  ids?: string
  messageSource?: string
  terminal?: string
}

export type PlatformSetting = 'UniAppInfo' | 'MESSAGE_APP_PATH' | 'PWD_LEVEL'

export interface SettingValue {
  /** A text; what it holds depends on the setting. */
  value?: string
}

/** Some platforms answer with the setting alone, others in the envelope of all their answers. */
export const settingOf = (reply?: SettingValue & PlatformReply<SettingValue>): SettingValue =>
  reply?.data ?? reply ?? {}

type Terminal = { terminal: 'APP' }
type Answer<T> = Promise<PlatformReply<T>>

/** Messages, menus, settings and the password of the signed-in user. A refusal rejects `RequestFailed`. */
export const unifyPlatApi = {
  getLastNews: (query: Terminal): Answer<MessageRecord | null> => get('message/last', query),
  getNewsGroup: (query: Terminal): Answer<MessageGroup[]> => get('message/group', query),
  getNewsList: (query: NewsQuery): Answer<MessagePage> => get('message/list', query),

  getNewsRead({ ids = '', messageSource = '', terminal = '' }: NewsRead): Promise<unknown> {
    const query = new URLSearchParams({ ids, messageSource, terminal })
    return send('POST', `message/read?${query}`)
  },

  getEnterMenu: (query: object = {}): Answer<MenuEntry[]> =>
    get('menus/mobile/workbench/mru', query),
  getMenuList: (query: object = {}): Answer<MenuGroup[]> => get('menus/mobile/workbench', query),
  getWorkorder: (query: object = {}): Answer<Workorder[]> => get('menus/mobile/workorder', query),

  getAppVersion: async (key: PlatformSetting): Promise<SettingValue> =>
    settingOf(await get(`sys/config/${pathPart(key)}`)),

  newPassword: (passwords: { oldPassword: string; newPassword: string }): Promise<unknown> =>
    send('PUT', 'users/mobile/new-password', passwords),
}

const get = <T>(url: string, data?: object) => send<T>('GET', url, data)

async function send<T>(method: string, url: string, data?: object): Promise<T> {
  const baseUrl = thisArea.unifyPlatApiuser
  try {
    return await bodyOf(unifyPlatHttpUtil.request<T>({ baseUrl, url, method, data }))
  } catch (error) {
    // "The login has run out" would send him back to the login page for nothing.
    if (isShutOut()) throw new RequestFailed({ data: { msg: '当前登录方式不支持此功能' } })
    throw error
  }
}

/** Whoever signed in at the business server alone has no token, and the platform refuses him. */
export const isShutOut = (): boolean => storage.get('hasLogin') === true && !storedText('token')
