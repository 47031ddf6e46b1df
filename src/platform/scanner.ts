import { createApp, shallowRef } from 'vue'
import { closeOnAnyBackKey, onRelaunch } from './navigation'

const close = shallowRef<() => void>()

onRelaunch(() => close.value?.())
closeOnAnyBackKey({ isOpen: () => close.value !== undefined, close: () => close.value?.() })

interface Scan {
  cameraOnly?: boolean
  /** Was taken the last time: it counts again only once it has left the picture. */
  last?: string
}

/** The text of a code: held before the camera, in a picture, or typed. Undefined when the user goes back without one. */
export async function scan({ cameraOnly = false, last }: Scan = {}): Promise<string | undefined> {
  const { default: ScannerView } = await import('./scanner/ScannerView.vue')
  close.value?.()
  return new Promise((resolve) => {
    const host = document.body.appendChild(document.createElement('div'))
    const end = (text?: string) => {
      close.value = undefined
      view.unmount()
      host.remove()
      resolve(text)
    }
    const view = createApp(ScannerView, { cameraOnly, last, onFound: end, onLeave: () => end() })
    close.value = () => end()
    view.mount(host)
  })
}
