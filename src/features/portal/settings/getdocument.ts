import { clearSaved } from '@/common/photos'
import { chooseOne, confirm, toast, withLoading } from '@/platform/dialogs'

/** Clears the pictures away that the phone no longer needs. */
export async function getdocument(): Promise<void> {
  if (await confirm({ title: '提示', content: '确定删除缓存数据' })) await clear()
}

let isAsked = false

/** Something wasn't stored for want of room. Work that goes on in the background may find none again and again. */
export async function offerRoom(): Promise<void> {
  if (isAsked) return
  isAsked = true
  const choice = await chooseOne(['删除本地缓存照片'], '手机存储空间不足')
  if (choice !== undefined) await clear('没有可删除的照片，请清理手机上的其他文件')
  setTimeout(() => (isAsked = false), 10_000)
}

async function clear(nothing = '没有要删除的数据'): Promise<void> {
  try {
    const { removed, failed } = await withLoading('删除中...', clearSaved)
    if (failed) toast(`${failed}个文件删除失败，请重试`)
    else toast(removed ? '删除成功' : nothing)
  } catch {
    toast('删除失败，请重试')
  }
}
