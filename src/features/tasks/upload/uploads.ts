import type { Sent } from '@/engines/outbox'
import { UPLOAD_FAILED, readingOutbox, uploadForms, type UploadForm } from '@/features/reading'
import { allChecks } from './sendChecks'

/** One kind of result on its way to the server, and what the reader is told. */
export interface ResultUpload {
  /** While it runs. */
  running: string
  send(): Promise<Sent>
  /** It has photos, which travel by themselves: the reader hears of those that wait. */
  hasPhotos?: boolean
  /** When nothing waits to be sent. */
  nothing?: string
  taken: { text: string; icon?: 'success' }
  /** Instead of the server's own reason. */
  refused?: string
  /** Goes out afterwards, unless the server refused this one. */
  followedBy?: ResultUpload
}

export const checkUpload: ResultUpload = {
  running: 'loading',
  send: () => allChecks.send(),
  taken: { text: '周期检任务上传成功' },
}

export const everyReading: ResultUpload = {
  running: '上传抄表数据中...',
  send: () => readingOutbox(uploadForms.full).send(),
  hasPhotos: true,
  nothing: '没有查到可以上传抄表数据',
  taken: { text: '上传成功', icon: 'success' },
  followedBy: checkUpload,
}

/** A single reading, review or re-read that was refused before. */
export const oneReading = (form: UploadForm, rowid: number): ResultUpload => ({
  running: '上传抄表数据中...',
  send: () => readingOutbox(form).send({ sql: 'rowid = ?', values: [rowid] }),
  taken: { text: '上传成功', icon: 'success' },
})

/** Readings by the road of older servers. */
export const olderUpload: ResultUpload = {
  running: 'loading',
  send: () => readingOutbox(uploadForms.older).send(),
  hasPhotos: true,
  nothing: '无上传抄表数据',
  taken: { text: '上传抄表数据成功', icon: 'success' },
  refused: UPLOAD_FAILED,
}

export const reviewUpload: ResultUpload = {
  running: 'loading',
  send: () => readingOutbox(uploadForms.review).send(),
  hasPhotos: true,
  nothing: '没有查到可以上传复核数据',
  taken: { text: '上传复核成功', icon: 'success' },
  refused: '上传复核失败',
}

export const rereadUpload: ResultUpload = {
  running: 'loading',
  send: () => readingOutbox(uploadForms.reread).send(),
  hasPhotos: true,
  taken: { text: '上传成功', icon: 'success' },
  refused: '上传复抄失败',
}
