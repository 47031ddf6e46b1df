import { watch } from 'vue'
import { clearNameless, findTasksOfPhotos } from '@/common/photos'
import { openDb, selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { setTitle } from '@/common/util'
import { endLogin, learnPushId } from '@/features/portal'
import { goOnWithoutLogin, onRefusedLogin } from '@/http/loginState'
import { entryPage, pages, tabs } from '@/pages'
import { daysUsed } from '@/platform/clock'
import { database } from '@/platform/database'
import { restart } from '@/platform/device'
import { loadDialogs } from '@/platform/dialogs'
import { onForeground } from '@/platform/foreground'
import { navigation } from '@/platform/navigation'
import { onNetwork } from '@/platform/network'
import { onPhoneFull } from '@/platform/phoneFull'
import { onPushTap } from '@/platform/push'
import { keepOffline } from '@/platform/serviceWorker'
import { storage } from '@/platform/storage'
import { hasRunOut, isTaken, useUser } from '@/store/user'
import { tellBooksToLoad } from './booksToLoadAgain'
import { checkLogin } from './checkLogin'
import { createLocalTables } from './createLocalTables'
import { completeHalfKnownMeters } from './halfKnownMeters'
import { lookForTasks } from './lostTasks'
import { offerNewVersion } from './newVersion'
import { once, tabShown } from './once'
import { onceSignedIn } from './onceSignedIn'
import { openPushed } from './pushTap'

/** Runs once at each start, in this order. Nothing is awaited, so that the first page comes at once. */
export function launch(): void {
  onRefusedLogin(() => void endLogin())
  checkLogin()
  void goOnInside()
  // Another window of the app has a new user: what is done in this one would count as his.
  storage.onChangeElsewhere('userno', () => void restart())
  navigation.afterOpen((path) => setTitle(pages.find((page) => page.path === path)?.title ?? ''))
  void learnPushId(storage.get('hasLogin') === true) // the login page asks with its key
  onPushTap(openPushed)
  database.beforeAll(openTables)
  onPhoneFull(offerRoom)
  onceSignedIn(sendInspections)
  onceSignedIn(goOnTracking, isTaken)
  onceSignedIn(sendVisits)
  onceSignedIn(tellBooksToLoad)
  onNetwork((type) => type !== 'none' && storage.get('hasLogin') && void sendVisits())
  watch(
    () => useUser().hasLogin && useUser().userno,
    (isNamed) => isNamed && void bringDictionary(),
  )
  onForeground((now) => now && createLocalTables())
  daysUsed() // counts today, also if nobody opens a form
}

/**
 * A phone may end the app while its camera is open: whoever worked without a login then comes back to his page. A start
 * at a tab asks for the login, as somebody else may have the phone.
 */
async function goOnInside(): Promise<void> {
  await once(() => navigation.current().path !== '')
  const { path } = navigation.current()
  const isInside = path !== '/pages/user/login' && !tabs.some((tab) => tab.path === path)
  if (hasRunOut() && isInside) goOnWithoutLogin()
}

/** What the first page can do without. If it does need the database or a dialog, these load at once. */
export async function launchRest(): Promise<void> {
  if (!storage.get('hasLogin')) navigation.preload('/pages/user/login')
  await Promise.race([firstPage(), pause(10_000)])
  database.start()
  await pause(1000) // the first page still loads its icons and asks the servers
  // From then on the app counts as independent of the network: no file of it may still be on its way.
  await Promise.race([loadDialogs(), pause(10_000)])
  keepOffline(offerNewVersion)
}

const pause = (ms: number) => new Promise<void>((over) => setTimeout(over, ms))

/** Resolves once a page is open that stays: without a login the home tab only leads on to the login page. */
const firstPage = () =>
  once(() => {
    const { path } = navigation.current()
    return path !== '' && (path !== entryPage || storage.get('hasLogin') === true)
  })

function openTables(): void {
  openDb()
  lookForTasks().catch(() => {}) // `database.state` tells why
  createLocalTables()
  // Before any page asks for photos.
  together(findTasksOfPhotos()).catch(() => {})
  together([completeHalfKnownMeters]).catch(() => {}) // before any page reckons with them
  bringTasksSetAside().catch(() => {})
  clearNameless(firstPage().then(() => pause(2000))).catch(() => {}) // the next start tries again
}

async function offerRoom(): Promise<void> {
  const settings = await import('@/features/portal/settings/getdocument')
  await settings.offerRoom()
}

/** Only an older version of the app has left this table. */
async function bringTasksSetAside(): Promise<void> {
  const table = await selectSql(`select 1 from sqlite_schema where name = 'tb_task_next'`)
  if (table.length) await (await import('./tasksSetAside')).bringTasksSetAside()
}

/** For whoever has just signed in: without it no form can be filled in, and the next download tries again. */
async function bringDictionary(): Promise<void> {
  const { completeDictionary } = await import('@/features/dictionary')
  await completeDictionary()
}

/** Results of secondary-supply inspections that an earlier start left behind. */
async function sendInspections(): Promise<void> {
  const { uploadSupplyData } = await import('@/features/supplyInspection/uploadSupplyData')
  await uploadSupplyData()
  const { askToGiveUpLost, lostResults } = await import('@/features/supplyInspection/lostResults')
  const lost = await lostResults()
  if (!lost.length) return
  await tabShown()
  await askToGiveUpLost(lost)
}

/** Visits to customers in arrears that didn't get through when they were made. */
async function sendVisits(): Promise<void> {
  const { sendQuietly } = await import('@/features/arrears/visits')
  await sendQuietly()
}

/** The track of an inspection that ran when the app was closed. */
async function goOnTracking(): Promise<void> {
  const { resumeTrack } = await import('@/features/inspection/inspections')
  await resumeTrack()
}
