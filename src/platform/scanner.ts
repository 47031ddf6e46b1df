import { createApp } from 'vue'
import { onAnyBackKey, onRelaunch } from './navigation'

let close: (() => void) | undefined

onRelaunch(() => close?.())
onAnyBackKey(() => {
  if (!close) return false
  close()
  return true
})

/** The text of a code: held before the camera, in a picture, or typed. Undefined when the user goes back without one. */
export async function scan({ cameraOnly = false } = {}): Promise<string | undefined> {
  const { default: ScannerView } = await import('./scanner/ScannerView.vue')
  close?.()
  return new Promise((resolve) => {
    const host = document.body.appendChild(document.createElement('div'))
    const end = (text?: string) => {
      close = undefined
      view.unmount()
      host.remove()
      resolve(text)
    }
    const view = createApp(ScannerView, { cameraOnly, onFound: end, onLeave: () => end() })
    close = () => end()
    view.mount(host)
  })
}
