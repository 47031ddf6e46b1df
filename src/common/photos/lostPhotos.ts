import { alert } from '@/platform/dialogs'
import type { PhotoRecord } from './record'
import { accountOf, forgetLostPhotos } from './store'

/**
 * The photos that can be sent. Those whose files are gone from the phone are taken off the record, and the user
 * hears whose they were: he may want to take them again.
 */
export async function withoutLostPhotos(photos: readonly PhotoRecord[]): Promise<PhotoRecord[]> {
  const { there, lost } = await forgetLostPhotos(photos)
  if (!lost.length) return there
  const customers = new Set(lost.map(accountOf))
  const content = `${lost.length}张照片的文件已不在手机上，无法上传。如有需要请重新拍照。户号：${[...customers].join('、')}`
  void alert({ title: '提示', content })
  return there
}
