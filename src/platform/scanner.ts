import { showOver } from './overPages'

interface Scan {
  cameraOnly?: boolean
  /** Was taken the last time: it counts again only once it has left the picture. */
  last?: string
}

/** The text of a code: held before the camera, in a picture, or typed. Undefined when the user goes back without one. */
export async function scan({ cameraOnly = false, last }: Scan = {}): Promise<string | undefined> {
  const { default: ScannerView } = await import('./scanner/ScannerView.vue')
  return showOver<string>(ScannerView, (end) => ({
    cameraOnly,
    last,
    onFound: end,
    onLeave: () => end(),
  }))
}
