import { inForeground } from './foreground'

const dialled = (number: string) => encodeURIComponent(number.replace(/[^\d+*#,;]/g, ''))

/** Opens the dialler with the number; the user places the call. */
export function call(number: string): void {
  openLink(`tel:${dialled(number)}`)
}

/** Opens the message composer with number and text; the user sends it. */
export function composeSms(number: string, text: string): void {
  const mark = isIphone() ? '&' : '?'
  openLink(`sms:${dialled(number)}${mark}body=${encodeURIComponent(text)}`)
}

/** Opens an address outside the app: a web page in the browser, any other kind in the app for it. */
export function openLink(url: string): void {
  const { protocol } = new URL(url, location.href)
  // Such an address would run as code of this app instead of opening another one.
  if (['javascript:', 'data:', 'blob:', 'vbscript:'].includes(protocol)) return
  if (/^https?:$/.test(protocol)) window.open(url, '_blank', 'noopener')
  else location.assign(url)
}

/** Opens another app by a link of its own kind. False when the phone has none that takes it. */
export async function openApp(link: string): Promise<boolean> {
  openLink(link)
  // A browser doesn't say whether an app took the link: this page would have gone to the background by now.
  for (let waited = 0; waited < 2000; waited += 100) {
    await new Promise((resolve) => setTimeout(resolve, 100))
    if (!inForeground()) return true
  }
  return false
}

export const isAndroid = (): boolean => /Android/i.test(navigator.userAgent)
/** An iPad calls itself a Mac, which has no screen to touch. A worker isn't told, and takes a Mac for an iPad. */
export const isIphone = (): boolean =>
  /iPhone|iPad/i.test(navigator.userAgent) ||
  (navigator.userAgent.includes('Macintosh') && navigator.maxTouchPoints !== 0)
