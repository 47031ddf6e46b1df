import { whyNameless } from '@/http/mis'
import { confirm } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { storage, storedText } from '@/platform/storage'

/** An app that was closed while somebody signed in must not open in the name of two. */
export function checkLogin(): void {
  if (!storage.get('hasLogin')) storage.remove('token')
  else if (!storedText('userno')) void nameReader()
}

/** The business server didn't name him while the app was open, and his password isn't kept. */
async function nameReader(): Promise<void> {
  const content = whyNameless('，不能下载和上传。请重新登录。')
  if (await confirm({ title: '提示', content, confirmText: '重新登录', cancelText: '稍后' }))
    void navigation.relaunch('/pages/user/login')
}
