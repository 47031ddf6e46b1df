/** What other rooms need of the reading engine. */
export type { ReadingTable, TaskRow } from './row'
export { readingOutbox } from './outbox'
export { uploadForms, type UploadForm } from './rules/record'
