import { whyNameless } from '@/http/mis'
import { confirm } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { storage, storedText } from '@/platform/storage'

/** If the app was closed in the middle of a sign-in, it has one user's token and another one's name. */
export function checkLogin(): void {
  if (!storage.get('hasLogin')) storage.remove('token')
  else if (!storedText('userno')) void nameReader()
}

/** The user signed in while the business server was silent. Only a new login brings his staff number now. */
async function nameReader(): Promise<void> {
  const content = whyNameless('，不能下载和上传。请重新登录。')
  if (await confirm({ title: '提示', content, confirmText: '重新登录', cancelText: '稍后' }))
    void navigation.relaunch('/pages/user/login')
}
