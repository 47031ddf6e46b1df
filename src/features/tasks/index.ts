/** The download and the upload of tasks, for other features with tasks of their own. */
export { everyTask, openTasks } from './download/clearing'
export { downloadTasks, runningDownload } from './download/runningDownload'
export type {
  AnyDownload,
  Clearing,
  FilledColumn,
  TaskDownload,
  TaskRecord,
} from './download/taskDownload'
export { uploadTags } from './lists/readingTags'
export { noteReadingPeriod } from './readingPeriod'
