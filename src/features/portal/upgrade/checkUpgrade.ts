import { text } from '@/common/stored'
import { appVersion } from '@/platform/device'
import { confirm, toast } from '@/platform/dialogs'
import { lookForVersion } from '@/platform/serviceWorker'
import { storedUpdateInfo, type AppUpdateInfo } from './appUpdateInfo'
import { installUpgrade } from './installUpgrade'
import { isNewer } from './isNewer'

/** One place that looks for a newer version. */
export interface UpgradeCheck {
  newest(): Partial<AppUpdateInfo> | Promise<Partial<AppUpdateInfo>>
  question: string
  /** What is said when there is nothing newer. */
  upToDate?: string
  /** A forced update is asked for until it is confirmed. */
  insists?: boolean
  /** What is said until the download begins. */
  waiting?: string
}

/** Each time the home tab starts. */
export const atStart: UpgradeCheck = {
  newest: storedUpdateInfo,
  question: '检测到新的版本,请升级?',
  insists: true,
}

/** "版本检测" of the mine tab. */
export const byHand: UpgradeCheck = {
  newest: storedUpdateInfo,
  question: '检测到新的版本,是否升级?',
  upToDate: '无版本更新',
}

/** Whether the server of the app itself has a newer one, whatever the platform tells. It is offered by itself. */
export async function findsNewApp(): Promise<boolean> {
  const found = await lookForVersion().catch(() => undefined)
  if (found === 'coming') toast('正在下载新版本', { duration: 1500 })
  return found !== undefined
}

export async function checkUpgrade(check: UpgradeCheck): Promise<void> {
  const { version, ignorable } = await check.newest()
  if (!text(version)) return
  if (!isNewer(text(version), appVersion.name)) {
    if (check.upToDate) toast(check.upToDate, { duration: 1500 })
    return
  }
  const forced = ignorable === 'false'
  const question = {
    title: '更新提示',
    content: check.question,
    cancelText: forced ? undefined : '取消',
  }
  let agreed = await confirm(question)
  while (!agreed && forced && check.insists) {
    await pause() // a question that can't be shown ends at once: the app must stay alive
    agreed = await confirm(question)
  }
  if (agreed) await installUpgrade(check.waiting)
}

const pause = () => new Promise((resolve) => setTimeout(resolve, 300))
