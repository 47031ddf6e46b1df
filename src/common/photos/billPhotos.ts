import { deleteSql, insertSql, selectSql, together } from '@/common/sqllite_utils/sqlutil'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { showTimeYMD } from '@/common/util'
import { storedText } from '@/platform/storage'

/** What a picture of the to-do list belongs to. */
export interface PhotographedBill {
  billno: string
  /** The customer number of one of its households; without it the picture is the bill's own. */
  clientno?: string
  owner?: string
}

const THE_BILL_ITSELF = '0'

/** Keeps a picture for the bill's next upload; its file lies at `path`. */
export async function recordBillPhoto(
  { billno, clientno = THE_BILL_ITSELF, owner = '' }: PhotographedBill,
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
    userno: storedText('userno'),
  }
  await insertSql('pht_record_billno', Object.keys(row).join(','), [row])
}

/** The user's pictures of a bill or of one of its households, in the order in which they were taken. */
export const listBillPhotos = ({ billno, clientno = THE_BILL_ITSELF }: PhotographedBill) =>
  selectSql<Pick<TableRow<'pht_record_billno'>, 'iname' | 'ipath' | 'isupload' | 'fileid'>>(
    `select iname, ipath, isupload, fileid from pht_record_billno
      where billno = ? and cardno = ? and userno = ? order by rowid`,
    'smartphone',
    [billno, clientno, storedText('userno')],
  )

/** The server has it, and knows it by this id from now on. */
export async function markBillPhoto(path: string, fileid: string): Promise<void> {
  const sql = `update pht_record_billno set isupload = '1', fileid = ? where ipath = ?`
  await together([{ sql, values: [fileid, path] }])
}

export async function forgetBillPhoto(path: string): Promise<void> {
  await deleteSql('pht_record_billno', 'ipath = ?', 'smartphone', [path])
}
