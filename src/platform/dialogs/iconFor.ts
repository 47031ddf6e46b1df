import type { ShownToast } from './state'

/** Servers and forms tell in words alone how something went. */
export function iconFor(text: string): ShownToast['icon'] {
  if (/失败|异常|错误|未\S*成功|不成功/.test(text)) return 'fail'
  return /成功|完毕/.test(text) ? 'success' : 'none'
}
