/** What other features need of the reading engine. */
export { taskQuery, type ReadingTable, type TaskRow } from './row'
export { countNextTasks, putNextTasksAside } from './nextTasks'
export { readingOutbox } from './outbox'
export { typedReadings } from './unsaved'
export { bookScreen, readingScreen } from './readingScreen'
export { uploadForms, type UploadForm } from './rules/record'
