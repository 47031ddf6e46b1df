import { ref } from 'vue'
import { onForeground } from './foreground'

/**
 * What there is to tell of the copy of the app on this phone, from which it starts without a network: nothing, if an
 * earlier start has kept it. The browser keeps none in a `private` window, nor from an address whose certificate it
 * doesn't trust.
 */
export const offlineCopy = ref<'coming' | 'complete' | 'full' | 'private' | 'untrusted'>()

/** The server from which the app comes answers, but not with the app. */
export class AppServerError extends Error {}

const AGAIN = 30_000
let registration: ServiceWorkerRegistration | undefined
let tellNewVersion = (): void => {}

/**
 * Keeps the app on the phone. A new version waits until `openNewVersion` is called or every window has closed: a reload
 * by itself could take away what is being typed.
 */
export function keepOffline(newVersion: typeof tellNewVersion): void {
  if (import.meta.env.DEV) return // its files aren't built
  tellNewVersion = newVersion
  onForeground((now) => {
    if (now) registration?.update().catch(() => {}) // the next return asks again
  })
  if (!navigator.serviceWorker)
    return void (offlineCopy.value = isSecureContext ? 'private' : 'untrusted')
  navigator.serviceWorker.addEventListener('message', ({ data }) => {
    if (data === 'phone is full' && offlineCopy.value === 'coming') offlineCopy.value = 'full'
  })
  void keep()
}

async function keep(): Promise<void> {
  try {
    registration = await navigator.serviceWorker.register('/sw.js')
    const { active, installing, waiting } = registration
    if (active) offlineCopy.value &&= 'complete'
    else offlineCopy.value ??= 'coming'
    // It took over while this page was still on its way, and serves only those that were there.
    if (!navigator.serviceWorker.controller) active?.postMessage('take this page')
    if (waiting) tellNewVersion()
    if (installing) void follow(installing)
    registration.onupdatefound = () => follow(registration!.installing!)
  } catch (error) {
    console.error(error)
    if ((error as Error).name === 'SecurityError') offlineCopy.value = 'untrusted'
    else setTimeout(keep, AGAIN)
  }
}

async function follow(worker: ServiceWorker): Promise<void> {
  const isUpdate = Boolean(registration?.active)
  try {
    await reached(worker, isUpdate ? 'installed' : 'activated')
    if (isUpdate) tellNewVersion()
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

/** The newer version that the server has, on its way to this phone or there already. */
async function newWorker(): Promise<ServiceWorker | null | undefined> {
  registration ??= await navigator.serviceWorker?.getRegistration()
  if (!registration?.active) return // no copy yet: whatever is opened comes from the server
  const { waiting } = registration
  await registration.update().catch((error) => {
    if (!waiting) throw error // what lies on the phone needs no server
  })
  return registration.installing ?? registration.waiting
}

/** Whether there is a newer version than the one on the screen. Fails where the server can't be asked. */
export const hasNewVersion = async (): Promise<boolean> =>
  (await isOutdated()) || Boolean(await newWorker())

/** Settles when `openNewVersion` has nothing left to load. */
export async function newVersionKept(): Promise<void> {
  const installing = registration?.active && registration.installing
  if (installing) await reached(installing, 'installed')
}

/** At the page on the screen. */
export function openNewVersion(): void {
  const waiting = registration?.waiting
  if (!waiting) return location.reload()
  navigator.serviceWorker.oncontrollerchange = () => location.reload()
  waiting.postMessage('take over')
}

/**
 * A reload would bring another version: another window has taken it over, or nothing is kept on this phone and the
 * server has it. That server may have deleted the files of this one.
 */
export async function isOutdated(): Promise<boolean> {
  const [script] = document.scripts
  const answer = await fetch('/', { cache: 'no-store', signal: AbortSignal.timeout(5000) })
  if (!answer.ok) throw new AppServerError()
  return !(await answer.text()).includes(new URL(script.src).pathname)
}
