import type { Change } from '@/common/sqllite_utils/sqlutil'

const figure = (column: string) => `(coalesce(${column}, 0) + 0)`
const [oldTo, newTO, changewater, preTo] = ['oldTo', 'newTO', 'changewater', 'preTo'].map(figure)

/**
 * Former versions of the app wrote only half of what was learnt of a meter that had begun anew: both of its readings, or
 * what they add up to. Each screen reckons with one of them. Only such a version has left a `tb_task_next`.
 */
export const completeHalfKnownMeters: Change = {
  sql: `update tb_task set
      oldTo = iif(${oldTo}, oldTo, changewater), newTO = iif(${oldTo}, newTO, '0'),
      changewater = iif(${changewater}, changewater, ${oldTo} - ${newTO})
    where exists (select 1 from sqlite_schema where name = 'tb_task_next')
      and isupload is not 1 and (userState like '%归零%' or userState like '%换表%')
      and (${oldTo} = 0) <> (${changewater} = 0)
      -- The previous reading is one of the old meter.
      and ${preTo} > ${newTO} and max(${oldTo}, ${changewater}) >= ${preTo}`,
}
