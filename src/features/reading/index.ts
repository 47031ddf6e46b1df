/** What other rooms need of the reading engine. */
export type { ReadingTable, TaskRow } from './row'
export { readingScreen } from './readingScreen'
export { readingOutbox } from './outbox'
export { uploadForms, type UploadForm } from './rules/record'
