import { clearSaved } from '@/common/photos'
import { confirm, toast, withLoading } from '@/platform/dialogs'

/** Clears the pictures away that the phone no longer needs. */
export async function getdocument(): Promise<void> {
  if (!(await confirm({ title: '提示', content: '确定删除缓存数据' }))) return
  try {
    const { removed, failed } = await withLoading('删除中...', clearSaved)
    if (failed) toast(`${failed}个文件删除失败，请重试`)
    else toast(removed ? '删除成功' : '没有要删除的数据')
  } catch {
    toast('删除失败，请重试')
  }
}
