import { onUnmounted } from 'vue'
import { networkType } from '@/platform/network'
import { storage } from '@/platform/storage'
import { uploadSupplyData } from './uploadSupplyData'

const EVERY = 5000

/**
 * Sends kept results, at once or as soon as there are a network and a login while the page is open.
 * When nothing waits any more, another sender (the app's start has one) was quicker.
 */
export function useSupplySender(tell: (accepted: boolean) => void): () => void {
  let waiting: ReturnType<typeof setInterval> | undefined
  const stop = () => clearInterval(waiting)
  onUnmounted(stop)

  return () => {
    stop()
    if (networkType() === 'none') {
      waiting = setInterval(async () => {
        if (networkType() === 'none' || !storage.get('hasLogin')) return
        stop()
        tell((await uploadSupplyData()) ?? true)
      }, EVERY)
    } else if (storage.get('hasLogin')) {
      void uploadSupplyData().then((accepted) => accepted !== false && tell(true))
    }
  }
}
