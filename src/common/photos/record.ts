import type { TableName, TableRow } from '@/common/sqllite_utils/schema'
import type { Photographed } from './belonging'
import type { PhotoKind } from './kinds'

export type PhotoRecord = TableRow<'pht_record'>

export interface PhotoOwner extends Photographed {
  kind: PhotoKind
  /** The customer in the photo's name, where a meter task keeps it; null when the name tells nobody. */
  account?: string | null
  /** The task table that the user works on, where the task isn't known; `tb_task` when not given. */
  table?: TableName
  /**
   * When the task's own list takes the name: at once while the task is unsent, only once the task is
   * done, or never, because the page writes the list itself.
   */
  listed?: 'at once' | 'when done' | 'never'
}
