import { isRecord, parsed } from '@/common/json'
import { text } from '@/common/stored'
import { toast } from '@/platform/dialogs'
import { openOutside } from '../menus/menuRouter'
import { filterUrl } from './messageRoutes'

/** What a message asks the user to open. */
export interface MessageAction {
  url: string
  query?: Record<string, unknown>
  /** The web app that the address belongs to: its prefix stands in the platform's settings. */
  app?: string
}

/** The action that a message carries, if it carries one. */
export function actionOf(message: { extParams?: string | null }): MessageAction | undefined {
  const action = parsed(message.extParams)
  return isRecord(action) && text(action.url) ? (action as unknown as MessageAction) : undefined
}

export async function operate(message: { extParams?: string | null }): Promise<void> {
  const action = actionOf(message)
  if (!action) return toast('请配置正确的地址！', { duration: 1500 })
  await openOutside(filterUrl(text(action.app)) + messageAddress(action))
}

/** The outside apps read these queries as they stand: nothing is percent-encoded. */
export function messageAddress({ url, query }: Omit<MessageAction, 'app'>): string {
  const pairs = Object.entries(query ?? {}).map(([name, value]) => `${name}=${value}`)
  return pairs.length ? `${url}?${pairs.join('&')}` : url
}
