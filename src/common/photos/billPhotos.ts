import { deleteSql, insertSql } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { showTimeYMD } from '@/common/util'
import { storage, storedText } from '@/platform/storage'

/** The bill that the user has open. Its stored record names things by caption or by column. */
function openBill() {
  const bill = storage.get<Record<string, unknown>>('billDate') ?? {}
  const byCaption = storedText('numdata') === '1'
  return {
    billno: text(bill[byCaption ? '单据编号' : 'billno']),
    owner: text(bill[byCaption ? '业主名称' : 'cardname']),
  }
}

export const openBillNumber = (): string => openBill().billno

/** Keeps a picture of the open bill for a later upload; its file lies at `path`. */
export async function recordBillPhoto(name: string, path: string): Promise<void> {
  const { billno, owner } = openBill()
  const row = {
    billno,
    cardno: 0,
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

export async function forgetBillPhoto(path: string): Promise<void> {
  await deleteSql('pht_record_billno', `ipath = ? and cardno = '0'`, 'smartphone', [path])
}
