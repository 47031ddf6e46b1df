/**
 * One thing that is only read: `view/RecordPage.vue` frames it, `RecordLines.vue` shows its labels and values,
 * `RecordFiles.vue` what was handed in with it.
 */
export {
  exchange,
  linesOf,
  valueOf,
  type Action,
  type Actions,
  type Field,
  type Line,
} from './fields'
export type { RecordFile } from './file'
export { useRecord, type RecordState } from './useRecord'
