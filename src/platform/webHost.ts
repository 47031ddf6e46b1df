/** An outside web page in a frame of the app. */
export interface HostedPage {
  /** Calls a function of the page; the page includes `hybrid/bridge.js` for this. */
  call(name: string, argument: unknown): void
  close(): void
}

/** Hears what the page in the frame posts; nobody else can speak in its place. */
export function hostPage(
  frame: HTMLIFrameElement,
  address: string,
  hear: (message: unknown) => void,
): HostedPage {
  const { origin } = new URL(address)
  const listen = ({ source, origin: sender, data }: MessageEvent<unknown>) => {
    // The window alone proves little: a link in it may have led to another site.
    if (source !== frame.contentWindow || sender !== origin) return
    // Pages post lists, of which the first entry counts.
    hear(Array.isArray(data) ? data[0] : data)
  }
  addEventListener('message', listen)
  return {
    call: (name, argument) => frame.contentWindow?.postMessage({ call: name, argument }, origin),
    close: () => removeEventListener('message', listen),
  }
}

/**
 * What a page that nobody vouches for may do in its frame: never put another one in the place of the app, and never
 * read what the app keeps, where both have the same origin.
 */
export function strangersRights(address: string): string {
  const rights =
    'allow-scripts allow-forms allow-downloads allow-popups allow-popups-to-escape-sandbox'
  return new URL(address).origin === location.origin ? rights : `${rights} allow-same-origin`
}

/** Shows a file in place of the app. */
export function leaveFor(address: string): void {
  location.replace(address)
}
