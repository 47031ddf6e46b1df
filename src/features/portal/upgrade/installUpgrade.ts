import { toast, withLoading } from '@/platform/dialogs'
import { takeNewVersion } from '@/platform/serviceWorker'

/** Brings the newest version from where this one came, and opens the app anew with it. */
export async function installUpgrade(waiting = '正在下载文件...'): Promise<void> {
  try {
    const isNew = await withLoading(waiting, takeNewVersion)
    if (!isNew) toast('无版本更新', { duration: 1500 })
  } catch {
    toast('更新失败', { duration: 1500 })
  }
}
