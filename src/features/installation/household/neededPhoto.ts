import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { householdKeySql } from '@/features/workflow'

/** True for the only photo of a household that was built: the engine takes none without. */
export async function isNeededPhoto(path: string): Promise<boolean> {
  const others = `select count(*) from pht_record_billno other where other.billno = photo.billno
    and other.userno is photo.userno and other.cardno = photo.cardno`
  const built = `select 1 from pht_record_billno photo join tb_data_list household
      on household.billno = photo.billno and household.userno is photo.userno
        and ${householdKeySql('household')} = photo.cardno
    where photo.ipath = ? and household.finished is 1 and (${others}) = 1`
  return (await selectSql(built, 'smartphone', [path])).length > 0
}
