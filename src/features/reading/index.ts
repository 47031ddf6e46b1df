/** What other rooms need of the reading engine. */
export type { ReadingTable, TaskRow } from './row'
export { copyDataRecord, sentColumns, uploadForms, type UploadForm } from './rules/record'
export type { ReadingUpload, UploadResult } from './services'
export { markSent } from './store'
