/** What the phone's tables of tasks have in common: which task a row is, and whose. */
export { isTask, isTaskTable, taskKey, taskKeySql, taskTables, type TaskTable } from './taskTables'
