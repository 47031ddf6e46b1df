import { atMost } from '@/common/atMost'
import { toast, withLoading } from '@/platform/dialogs'
import { hasNewVersion, newVersionKept, openNewVersion } from '@/platform/serviceWorker'

/** After so many ms the user may go on working. The version goes on loading, and is offered again once it is there. */
const PATIENCE = 60_000

/** Brings the newest version from where this one came, and opens the app anew with it. */
export async function installUpgrade(waiting = '正在下载文件...'): Promise<void> {
  try {
    const outcome = await withLoading(waiting, () => atMost(PATIENCE, bring()))
    if (outcome === 'there') openNewVersion()
    else toast(outcome ?? '新版本仍在下载，完成后会再次提示', { duration: 1500 })
  } catch {
    toast('更新失败', { duration: 1500 })
  }
}

async function bring() {
  if (!(await hasNewVersion())) return '无版本更新'
  await newVersionKept()
  return 'there'
}
