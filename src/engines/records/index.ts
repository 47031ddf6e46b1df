/**
 * One thing that is only read: `view/RecordPage.vue` frames it, `RecordLines.vue` shows its labels and values,
 * `RecordFiles.vue` what was handed in with it.
 */
export {
  exchange,
  linesOf,
  valueOf,
  type LineAction,
  type LineActions,
  type ReadOnlyField,
  type Line,
} from './fields'
export type { RecordFile } from './recordFile'
export { useRecord, type RecordState } from './useRecord'
