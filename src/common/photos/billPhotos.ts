import { deleteSql, insertSql, selectSql, updateSql } from '@/common/sqllite_utils/sqlutil'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { showTimeYMD } from '@/common/util'

/** What a picture of the to-do list belongs to. */
export interface PhotographedBill {
  billno: string
  /** The customer number of one of its households; without it the picture is the bill's own. */
  clientno?: string
  owner?: string
}

type BillPhoto = TableRow<'pht_record_billno'>
const BILL_ITSELF = '0'

/** Keeps a picture of a bill for a later upload; its file lies at `path`. */
export async function recordBillPhoto(
  { billno, clientno = BILL_ITSELF, owner = '' }: PhotographedBill,
  name: string,
  path: string,
): Promise<void> {
  const row = {
    billno,
    cardno: clientno,
    pcid: 0,
    iname: name,
    ipath: path,
    idate: showTimeYMD(),
    iaddpeople: owner,
    isupload: 0,
    clientId: 0,
    mark: 0,
    type: 'levyF',
    shortdate: 0,
    imgtype: 'jpg',
  }
  await insertSql('pht_record_billno', Object.keys(row).join(','), [row])
}
