/** What `hybrid/bridge.js` offers to a page that the app shows in a frame. */
declare global {
  interface Window {
    appBridge: { postMessage(message: unknown): void }
  }
}

/** Tells the app around this page. */
export function postToApp(message: unknown): void {
  window.appBridge.postMessage(message)
}

/** Lets the app call a function of this page. */
export function offerToApp(name: string, run: (argument: unknown) => void): void {
  Object.assign(window, { [name]: run })
}
