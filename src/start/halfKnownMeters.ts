import type { Change } from '@/common/sqllite_utils/sqlutil'

const figure = (column: string) => `(coalesce(${column}, 0) + 0)`
const [oldTo, newTO, changewater, preTo] = ['oldTo', 'newTO', 'changewater', 'preTo'].map(figure)

/**
 * For a meter that was exchanged (换表) or passed its highest number (归零), former versions of the app stored either the
 * last reading before and the first one after, or the water between. Some screens reckon with the readings, others with
 * the water: this adds what is missing. Only such a version has left a table `tb_task_next`.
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
