import { findEntry, type Coded } from '@/common/dictionary'
import type { CodeBook, TaskRow } from '../row'

/** Why a reader can't choose a water state for this customer, nothing when he can. */
export type StateRule = (row: TaskRow, choice: Coded, codes: CodeBook) => string | undefined

/** Once a reading was estimated, somebody must see the dial the next time. */
export const notEstimatedTwice: StateRule = ({ gcbeizhu }, { pam }, { waterstatusgc }) =>
  findEntry(pam, waterstatusgc) && findEntry(gcbeizhu, waterstatusgc)
    ? '上期估抄本期不允许估抄!'
    : undefined
