/** What the phone's tables of tasks have in common: which task a row is, and whose. */
export {
  isTask,
  isTaskTable,
  namedBy,
  taskKey,
  taskKeySql,
  taskTables,
  type TaskLike,
  type TaskTable,
} from './taskTables'
