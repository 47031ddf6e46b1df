import { confirm, toast } from '@/platform/dialogs'
import { isOutdated, openAnew } from '@/platform/serviceWorker'
import { tabShown } from './once'

let offered = false

/** Who is reading a meter or filling in a form is asked when he is through with it, and once. */
export async function offerNewVersion(apply: () => void): Promise<void> {
  if (offered) return
  offered = true
  await tabShown()
  const content = '新版本已准备好，更新时应用会重新打开。'
  const question = { title: '发现新版本', content, confirmText: '更新', cancelText: '稍后' }
  if (await confirm(question)) apply()
  offered = false
}

/** A page that wouldn't load: without a network, or because a newer version took its place on the server. */
export async function tellPageMissing(): Promise<void> {
  if (!(await isOutdated())) return toast('页面加载失败，请检查网络后重试')
  const content = '应用已更新，重新打开后可继续使用。'
  if (await confirm({ title: '发现新版本', content, confirmText: '重新打开', cancelText: '稍后' }))
    openAnew()
}
