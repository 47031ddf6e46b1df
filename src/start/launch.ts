import { watch } from 'vue'
import { findTasksOfPhotos } from '@/common/photos'
import { openDb, together } from '@/common/sqllite_utils/sqlutil'
import { setTitle } from '@/common/util'
import { learnPushId } from '@/features/portal'
import { onRefusedLogin } from '@/http/session'
import { pages } from '@/pages'
import { confirm } from '@/platform/dialogs'
import { onForeground } from '@/platform/foreground'
import { navigation } from '@/platform/navigation'
import { onPushTap } from '@/platform/push'
import { keepOffline } from '@/platform/serviceWorker'
import { storage } from '@/platform/storage'
import { useUser } from '@/store/user'
import { checkLogin } from './checkLogin'
import { createLocalTables } from './createLocalTables'
import { lookForTasks } from './lostTasks'
import { onceSignedIn } from './onceSignedIn'
import { openPushed } from './pushTap'

/** Once a start, in this order. Nothing here waits: the first page must not. */
export function launch(): void {
  onRefusedLogin(endLogin)
  checkLogin()
  navigation.afterOpen((path) => setTitle(pages.find((page) => page.path === path)?.title ?? ''))
  void learnPushId()
  onPushTap(openPushed)
  openDb()
  onceSignedIn(sendInspections)
  onceSignedIn(goOnTracking)
  onceSignedIn(sendVisits)
  lookForTasks().catch(() => {}) // `database.state` tells why
  createLocalTables()
  // Before any page asks for photos.
  together(findTasksOfPhotos()).catch(() => {})
  onForeground((now) => now && createLocalTables())
  setTimeout(() => keepOffline(offerNewVersion), 1000) // after the first page, which it would slow down
}

function endLogin(): void {
  const expired = storage.get('hasLogin') ? 1 : undefined // without a login nothing has run out
  useUser().logout()
  void navigation.relaunch('/pages/user/login', { expired })
}

/** Results of secondary-supply inspections that an earlier start left behind. */
async function sendInspections(): Promise<void> {
  const { uploadSupplyData } = await import('@/features/portal/supply/uploadSupplyData')
  await uploadSupplyData()
  const { askToGiveUp, lostResults } = await import('@/features/portal/supply/lostResults')
  const lost = await lostResults()
  if (!lost.length) return
  await tabShown()
  await askToGiveUp(lost)
}

/** To customers in arrears, as far as they didn't get through when they were made. */
async function sendVisits(): Promise<void> {
  const { sendQuietly } = await import('@/features/arrears/visits')
  await sendQuietly()
}

/** Of an inspection that ran when the app was closed. */
async function goOnTracking(): Promise<void> {
  const { resumeTrack } = await import('@/features/inspection/tasks')
  await resumeTrack()
}

let offered = false

/** Who is reading a meter or filling in a form is asked when he is through with it, and once. */
async function offerNewVersion(apply: () => void): Promise<void> {
  if (offered) return
  offered = true
  await tabShown()
  const content = '新版本已准备好，更新时应用会重新打开。'
  const question = { title: '发现新版本', content, confirmText: '更新', cancelText: '稍后' }
  if (await confirm(question)) apply()
  offered = false
}

function tabShown(): Promise<void> {
  const isShown = () => pages.some(({ path, tab }) => tab && path === navigation.current().path)
  return new Promise((resolve) => {
    if (isShown()) resolve()
    else watch(isShown, () => resolve(), { once: true })
  })
}
