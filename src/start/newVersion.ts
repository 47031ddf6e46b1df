import { problemText } from '@/common/problemText'
import { offerUpgrade } from '@/features/portal'
import { confirm, toast } from '@/platform/dialogs'
import { isOutdated, openNewVersion } from '@/platform/serviceWorker'
import { tabShown } from './once'

/** Whoever is reading a meter or filling in a form is asked once he is back at a tab. */
export async function offerNewVersion(): Promise<void> {
  await tabShown()
  await offerUpgrade()
}

/** A page that wouldn't load: without a network, or because a newer version took its place on the server. */
export async function tellPageMissing(): Promise<void> {
  let problem = '页面加载失败，请检查网络后重试'
  const isReplaced = () =>
    isOutdated().catch((error: unknown) => {
      problem = problemText(error, problem)
      return false
    })
  const failed = () => toast(problem, { icon: 'fail' })
  if (!(await isReplaced())) return failed()
  const content = '应用已更新，重新打开后可继续使用。'
  const question = { title: '发现新版本', content, confirmText: '重新打开', cancelText: '稍后' }
  if (!(await confirm(question))) return
  if (await isReplaced()) openNewVersion()
  else failed() // the network has gone since, and there would be nothing to open
}
