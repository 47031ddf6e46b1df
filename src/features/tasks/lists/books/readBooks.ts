import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { UNSENT } from '../../unsent'
import type { Condition } from '../taskList'

/** A meter book with how far its readings are. */
export interface Book {
  sheetNo: string
  sheetName: string | null
  sumuser: number
  unfinishedcount: number
  /** Usage read so far. */
  waterNumbs: number
  /** Read, but not yet with the server. */
  unuploadcount: number
  /** The book's BD-09 point, "longitude,latitude". */
  GPS: string | null
}

// Some rows of a book may lack what the others have.
const BOOK = `sheetNo,
  max(nullif(nullif(sheetName, 'undefined'), 'null')) as sheetName,
  count(*) as sumuser,
  total(finished is not 1) as unfinishedcount,
  total(byyl) as waterNumbs,
  total(${UNSENT}) as unuploadcount,
  max(case when instr(xysl, ',') then xysl end) as GPS`

/** The books on the phone, counted over the rows that meet all conditions. */
export function readBooks(...conditions: Condition[]): Promise<Book[]> {
  const where = ['sheetNo is not null', ...conditions.map(({ sql }) => sql)]
  return selectSql<Book>(
    `select ${BOOK} from tb_task where ${where.join(' and ')} group by sheetNo order by sheetNo`,
    'smartphone',
    conditions.flatMap(({ values = [] }) => values),
  )
}
