/** What the phone's tables of tasks have in common: which task a row is, whose, and whether it waits to be sent. */
export { endDrafts } from './endDrafts'
export {
  isOwn,
  justDone,
  ownPhotos,
  ownRows,
  ownTasks,
  ownWork,
  reachOf,
  resultsIn,
  UNSENT,
  type Reach,
} from './owners'
export {
  isTask,
  isTaskTable,
  namedBy,
  readingTables,
  taskKey,
  taskKeySql,
  TASK_GONE,
  taskTables,
  type ReadingTable,
  type TaskLike,
  type TaskTable,
} from './taskTables'
export {
  allUnsaved,
  everybodysUnsaved,
  typedDraft,
  unsavedFigure,
  unsavedFigures,
  type Unsaved,
} from './unsavedFigures'
export { unsentCounts } from './unsentCounts'
