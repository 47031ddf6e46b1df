import { atMost } from '@/common/atMost'
import { problemText } from '@/common/problemText'
import { text } from '@/common/stored'
import { appVersion } from '@/platform/device'
import { confirm, toast, withLoading } from '@/platform/dialogs'
import { hasNewVersion } from '@/platform/serviceWorker'
import { storedUpdateInfo, type AppUpdateInfo } from './appUpdateInfo'
import { installUpgrade } from './installUpgrade'
import { isNewer } from './isNewer'

interface Question {
  content: string
  /** Leaves no choice. */
  forced?: boolean
  /** What is said while the new version comes. */
  waiting?: string
}

const AT_START = '检测到新的版本,请升级?'
const BY_HAND = '检测到新的版本,是否升级?'

/** The platform and the app's own server may tell of the same version, and whoever declined it isn't asked twice. */
let isAsking = false
let hasDeclined = false

async function ask({ content, forced, waiting }: Question): Promise<boolean> {
  isAsking = true
  const cancelText = forced ? undefined : '取消'
  const agreed = await confirm({ title: '更新提示', content, cancelText })
  if (agreed) await installUpgrade(waiting)
  hasDeclined = !agreed
  isAsking = false
  return agreed
}

/** Asks whether to open the new version that lies on the phone already. */
export async function offerUpgrade(): Promise<void> {
  if (!isAsking && !hasDeclined) await ask({ content: AT_START })
}

/** Each time the home tab starts. */
export async function checkAtStart(): Promise<void> {
  const { version, ignorable } = storedUpdateInfo()
  if (!isNewer(text(version), appVersion.name)) return
  if (ignorable !== 'false') return offerUpgrade()
  // A question that can't be shown ends at once: the app must stay alive.
  while (!(await ask({ content: AT_START, forced: true }))) await pause()
}

const pause = () => new Promise((resolve) => setTimeout(resolve, 300))

/** "版本检测": the platform may name a newer version, and the app's own server may have one all the same. */
export async function checkByHand(
  { version, ignorable }: Partial<AppUpdateInfo> = storedUpdateInfo(),
  waiting?: string,
): Promise<void> {
  let problem = '检测失败，请检查网络后重试'
  const asked = () =>
    atMost(
      20_000,
      hasNewVersion().catch((error: unknown) => void (problem = problemText(error, problem))),
    )
  const isNew = isNewer(text(version), appVersion.name) || (await withLoading('检测中...', asked))
  if (isNew) await ask({ content: BY_HAND, forced: ignorable === 'false', waiting })
  else if (isNew === false) toast('无版本更新', { duration: 1500 })
  else toast(problem, { icon: 'fail' })
}
