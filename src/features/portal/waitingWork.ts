import { countPhotos } from '@/common/photos'
import { allUnsaved, unsentCounts } from '@/common/tasks'

/** What only this phone has of the user's work: who goes home or signs out shouldn't forget it. */
export async function waitingWork() {
  const counted = [unsentCounts(), countPhotos(), allUnsaved()] as const
  const [unsent, photos, { length: unsaved }] = await Promise.all(counted)
  const counts = unsent.map(({ name, count }) => `${name}\u00a0${count}`).join('，')
  const lines = [counts && `本机未上传：${counts}`, unsaved && `未保存：抄表 ${unsaved}`]
  const isForReaders = photos.waiting || unsaved || unsent.some(({ name }) => name === '抄表')
  return {
    subject: lines.filter(Boolean).join('\n'),
    unsaved,
    /** The key that leads to the upload of readings; '' where that has nothing to send. */
    action: isForReaders ? '抄表上传' : '',
  }
}
