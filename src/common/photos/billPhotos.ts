import { is } from '@/common/sqllite_utils/condition'
import { insertSql, selectSql, together } from '@/common/sqllite_utils/sqlutil'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { showTimeYMD } from '@/common/util'
import { files } from '@/platform/files'
import { storedText } from '@/platform/storage'
import type { Removal } from './deletePhotos'
import { unrecorded, type PhotoRecord } from './record'

/** What a picture of the to-do list belongs to. */
export interface PhotographedBill {
  billno: string
  /** One of its households, as the phone tells them apart; without it the picture is the bill's own. */
  household?: string
  /** The household's customer number, if it has one: it stands in the name of the file. */
  clientno?: string
  /** The field of the bill's form that it stands in. */
  column?: string
  owner?: string
}

const THE_BILL_ITSELF = '0'

/** Keeps a picture for the bill's next upload; its file lies at `path`. */
export async function recordBillPhoto(
  { billno, household = THE_BILL_ITSELF, column = '', owner = '' }: PhotographedBill,
  name: string,
  path: string,
): Promise<void> {
  const row = {
    billno,
    cardno: household,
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
    columncode: column,
  }
  await insertSql('pht_record_billno', Object.keys(row).join(','), [row])
}

/** The user's pictures of a bill's field or of one of its households, in the order in which they were taken. */
export const listBillPhotos = ({
  billno,
  household = THE_BILL_ITSELF,
  column = '',
}: PhotographedBill) =>
  selectSql<Pick<TableRow<'pht_record_billno'>, 'iname' | 'ipath' | 'isupload' | 'fileid'>>(
    `select iname, ipath, isupload, fileid from pht_record_billno
      where billno = ? and cardno = ? and columncode = ? and userno = ? order by rowid`,
    'smartphone',
    [billno, household, column, storedText('userno')],
  )

/** All of the user's that no server has yet. */
export const listUnsentBillPhotos = () =>
  selectSql<PhotoRecord>(
    `select iname, ipath, isupload, imgtype from pht_record_billno
      where userno = ? and isupload is not '1' order by rowid`,
    'smartphone',
    [storedText('userno')],
  )

/** The same as for other photos: for a while it can come back. */
export async function takeBillPhotoAway(path: string): Promise<Removal> {
  const back = await unrecorded('pht_record_billno', is('ipath', path))
  return { undo: () => together(back), end: () => files.remove(path) }
}
