import { toast } from '@/platform/dialogs'
import { networkType } from '@/platform/network'

/** Whether the network is too weak to send much over it. The user is told so. */
export function isNetworkWeak(): boolean {
  const isWeak = ['none', '2g'].includes(networkType())
  if (isWeak) toast('当前无网络或网络不佳,不适合上传数据')
  return isWeak
}
