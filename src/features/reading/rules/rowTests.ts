import { number, text } from '@/common/stored'
import type { TaskRow } from '../row'

/** A rule's condition on the customer's row. */
export type RowTest = (row: TaskRow) => boolean

const userStateHas =
  (...words: string[]): RowTest =>
  (row) =>
    words.some((word) => text(row.userState).includes(word))

const ZEROED = '归零'
const EXCHANGED = '换表'
export const zeroed = userStateHas(ZEROED)
export const exchanged = userStateHas(EXCHANGED)

/** Since the previous reading the meter was set to zero or replaced, so that a lower reading can be right. */
export const zeroedOrChanged = userStateHas(ZEROED, EXCHANGED)

/** The same in SQL, about the row of this alias. */
export const zeroedOrChangedSql = (alias: string) =>
  `(${alias}.userState like '%${ZEROED}%' or ${alias}.userState like '%${EXCHANGED}%')`

/** The server's own mark of a meter change. */
export const changeOnRecord: RowTest = (row) => number(row.state) > 0

export const waterStateHas =
  (...words: string[]): RowTest =>
  (row) =>
    words.some((word) => text(row.waterState).includes(word))

/** States in which nobody can read the dial: the usage is estimated and the reading follows from it. */
export const unreadable = waterStateHas('污水', '埋压', '打不开井盖', '盘污', '圈占')
