import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { ownReadingsOnly } from '@/config/thisArea'
import { storedText } from '@/platform/storage'
import { uploadForms, type TaskRow, type UploadForm, type UploadResult } from '@/features/reading'
import { OWN, UNSENT } from '../unsent'
import { readingUpload } from './readingUpload'
import { sendAllChecks } from './sendChecks'

/** One kind of result on its way to the server, and what the reader is told. */
export interface ResultUpload {
  /** While it runs. */
  running: string
  send(): Promise<UploadResult>
  /** When nothing waits to be sent. */
  nothing?: string
  taken: { text: string; icon?: 'success' }
  /** Instead of the server's own reason. */
  refused?: string
  /** Goes out afterwards, unless the server refused this one. */
  followedBy?: ResultUpload
}

/** Everything that waits; where readers share a phone, only what the signed-in one has read. */
async function sendWaiting(form: UploadForm, { own = false } = {}): Promise<UploadResult> {
  const rows = await selectSql<TaskRow>(
    `select rowid, clientId from ${form.table} where ${UNSENT} ${own ? `and ${OWN}` : ''}`,
    'smartphone',
    own ? [storedText('userno')] : [],
  )
  return readingUpload.send(form, rows)
}

export const checkUpload: ResultUpload = {
  running: 'loading',
  send: sendAllChecks,
  taken: { text: '周期检任务上传成功' },
}

export const everyReading: ResultUpload = {
  running: '上传抄表数据中...',
  send: () => sendWaiting(uploadForms.full, { own: ownReadingsOnly() }),
  nothing: '没有查到可以上传抄表数据',
  taken: { text: '上传成功', icon: 'success' },
  followedBy: checkUpload,
}

/** Readings by the road of older servers. */
export const olderUpload: ResultUpload = {
  running: 'loading',
  send: () => sendWaiting(uploadForms.older, { own: ownReadingsOnly() }),
  nothing: '无上传抄表数据',
  taken: { text: '上传抄表数据成功', icon: 'success' },
  refused: '上传抄表失败',
}

export const reviewUpload: ResultUpload = {
  running: 'loading',
  send: () => sendWaiting(uploadForms.review),
  nothing: '没有查到可以上传复核数据',
  taken: { text: '上传复核成功', icon: 'success' },
  refused: '上传复核失败',
}

export const rereadUpload: ResultUpload = {
  running: 'loading',
  send: () => sendWaiting(uploadForms.reread),
  taken: { text: '上传成功', icon: 'success' },
  refused: '上传复抄失败',
}
