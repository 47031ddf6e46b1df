import { clearSaved } from '@/common/photos'
import { PHONE_FULL } from '@/common/problemText'
import { alert, chooseOne, confirm, toast, withLoading } from '@/platform/dialogs'

/** Clears the pictures away that the phone no longer needs. */
export async function getdocument(): Promise<void> {
  if (await confirm({ title: '提示', content: '确定删除缓存数据' }))
    await clear({ isFull: false }, () => toast('没有要删除的数据'))
}

const NOTHING_LEFT =
  '应用中没有可以删除的照片。请先上传照片后再试，或者删除手机上的其他照片、视频和应用。'

let isAsked = false

/** Something couldn't be stored, as the phone is full. Background work may hit that again and again: asks only once. */
export async function offerRoom(): Promise<void> {
  if (isAsked) return
  isAsked = true
  if ((await chooseOne(['删除本地缓存照片'], PHONE_FULL)) !== undefined)
    await clear({ isFull: true }, () => alert({ title: PHONE_FULL, content: NOTHING_LEFT }))
  setTimeout(() => (isAsked = false), 10_000)
}

async function clear(phone: { isFull: boolean }, tellNothing: () => unknown): Promise<void> {
  try {
    const { removed, failed } = await withLoading('删除中...', () => clearSaved(phone))
    if (failed) toast(`${failed}个文件删除失败，请重试`)
    else if (removed) toast('删除成功')
    else await tellNothing()
  } catch {
    toast('删除失败，请重试')
  }
}
