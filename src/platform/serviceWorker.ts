import { ref } from 'vue'
import { onForeground } from './foreground'

/**
 * The copy of the app on this phone, from which it starts without a network. `impossible`: the browser keeps none from
 * this address, mostly because the phone doesn't trust its certificate.
 */
export const offlineCopy = ref<'coming' | 'complete' | 'impossible'>()

const AGAIN = 30_000
let registration: ServiceWorkerRegistration | undefined
let offer = (_apply: () => void): void => {}

/**
 * Keeps the app on the phone. A new version waits until `apply` is called or every window has closed: a reload by
 * itself could take away what is being typed.
 */
export function keepOffline(newVersion: typeof offer): void {
  if (import.meta.env.DEV) return // its files aren't built
  offer = newVersion
  onForeground((now) => {
    if (now) registration?.update().catch(() => {}) // the next return asks again
  })
  void keep()
}

async function keep(): Promise<void> {
  try {
    if (!navigator.serviceWorker) throw new DOMException('No HTTPS', 'SecurityError')
    registration = await navigator.serviceWorker.register('/sw.js')
    const { active, installing, waiting } = registration
    offlineCopy.value = active ? 'complete' : 'coming'
    if (waiting) offerNew(waiting)
    if (installing) void follow(installing)
    registration.onupdatefound = () => follow(registration!.installing!)
  } catch (error) {
    console.error(error)
    if ((error as Error).name === 'SecurityError') offlineCopy.value = 'impossible'
    else setTimeout(keep, AGAIN)
  }
}

async function follow(worker: ServiceWorker): Promise<void> {
  const isUpdate = Boolean(registration?.active)
  try {
    await reached(worker, isUpdate ? 'installed' : 'activated')
    if (isUpdate) offerNew(worker)
    else offlineCopy.value = 'complete'
  } catch {
    // The line broke. What has come stays, and the next try goes on from there.
    if (!isUpdate) setTimeout(keep, AGAIN)
  }
}

const reached = (worker: ServiceWorker, state: ServiceWorkerState) =>
  new Promise<void>((resolve, reject) => {
    const look = () => {
      if (worker.state === state) resolve()
      else if (worker.state === 'redundant') reject(new Error('The new version did not arrive'))
    }
    worker.addEventListener('statechange', look)
    look()
  })

const offerNew = (worker: ServiceWorker) => offer(() => takeOver(worker))

/** At the page on the screen. */
export const openAnew = () => location.reload()

function takeOver(worker: ServiceWorker): void {
  navigator.serviceWorker.oncontrollerchange = openAnew
  worker.postMessage('take over')
}

/** Asks the server for a newer version, which is offered as soon as it is on the phone. */
export async function lookForVersion(): Promise<'coming' | 'offered' | undefined> {
  const { installing, waiting } = await newest()
  if (installing) return 'coming'
  if (!waiting) return
  offerNew(waiting)
  return 'offered'
}

/** Brings a newer version and opens the app anew with it; false when the server has none. */
export async function takeNewVersion(): Promise<boolean> {
  const { installing, waiting } = await newest()
  if (installing) await reached(installing, 'installed')
  const worker = installing ?? waiting
  if (worker) takeOver(worker)
  return Boolean(worker)
}

async function newest(): Promise<ServiceWorkerRegistration> {
  if (!registration) throw new Error('This browser keeps no copy of the app')
  await registration.update()
  return registration
}

/** The server has another version by now, and may have deleted the files of this one. */
export async function isOutdated(): Promise<boolean> {
  const [script] = document.scripts
  const answer = await fetch('/', { cache: 'no-store', signal: AbortSignal.timeout(5000) }).catch(
    () => undefined,
  )
  return answer?.ok === true && !(await answer.text()).includes(new URL(script.src).pathname)
}
