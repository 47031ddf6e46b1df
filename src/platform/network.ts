export type NetworkType = 'none' | '2g' | '3g' | '4g' | 'wifi' | 'unknown'

/** What phones' browsers tell beyond "online"; the standard types don't have it yet. */
interface Connection extends EventTarget {
  type?: string
  effectiveType?: string
}
/** Unit tests run without a browser, and then without an end to the network. */
const browser = () => globalThis.navigator as Partial<Navigator> & { connection?: Connection }
const connection = () => browser()?.connection

const cellular: Record<string, NetworkType> = {
  'slow-2g': '2g',
  '2g': '2g',
  '3g': '3g',
  '4g': '4g',
}

export function networkType(): NetworkType {
  if (browser()?.onLine === false) return 'none'
  const { type, effectiveType = '' } = connection() ?? {}
  if (type === 'none') return 'none'
  if (type === 'wifi') return 'wifi'
  // `effectiveType` is a measured speed: it names the network only where that is a mobile one.
  return type === 'cellular' ? (cellular[effectiveType] ?? 'unknown') : 'unknown'
}

/** Calls `run` at every change; the function that comes back ends it. */
export function onNetwork(run: (type: NetworkType) => void): () => void {
  const stop = new AbortController()
  const tell = () => run(networkType())
  const { signal } = stop
  addEventListener('online', tell, { signal })
  addEventListener('offline', tell, { signal })
  connection()?.addEventListener('change', tell, { signal })
  return () => stop.abort()
}

/** Settles once there is a network, at the latest after so many milliseconds. */
export async function networkBack(patience: number): Promise<void> {
  for (let waited = 0; networkType() === 'none' && waited < patience; waited += 200)
    await new Promise((resolve) => setTimeout(resolve, 200))
}
