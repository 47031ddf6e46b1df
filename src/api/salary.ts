import { text } from '@/common/stored'
import { postMis } from '@/http/mis'
import { storedText } from '@/platform/storage'
import type { CopyDataPacket } from './copy'
import type { StoredValue } from './StoredValue'

/** Pay for one meter book. */
export interface SheetSalary {
  sheetCode: string
  sheetName: string
  endSalaryCount: StoredValue
  unSalaryCount: StoredValue
  salaryTotal: StoredValue
  sheetNo: string
}

/** Pay for one customer. */
export interface UserSalary {
  clientName: string
  clientId: string
  address: string
  salary: StoredValue
  copyMark: StoredValue
}

export interface WaterFee {
  thisFee?: StoredValue
  thisTo?: StoredValue
  historyFee?: StoredValue
  totalBalance?: StoredValue
  totalAmount?: StoredValue
}

interface Page {
  page: number
  pageNum: number
}

/** Without `data` every reading was taken; else it names the customers (`hh`) whose reading was refused. */
export const uploadCopyData = (packet: CopyDataPacket) =>
  postMis<{ hh: string }[]>('api/salary/hv/uploadCopyData', packet)

export const querySheetNoList = ({ sheetNo, page, pageNum }: Page & { sheetNo: string }) =>
  postMis<SheetSalary[]>('api/salary/querySheetNoList', {
    userNo: storedText('userno'),
    sheetNo,
    page,
    pageNum,
  })

export const querySalaryTotal = () =>
  postMis<{ salaryTotal: StoredValue }[]>('api/salary/querySalaryTotal', {
    userNo: storedText('userno'),
  })

export const queryUserList = (query: Page & { sheetNo: string; clientId: string }) => {
  const { sheetNo, clientId, page, pageNum } = query
  const body = { sheetNo, clientId, userNo: storedText('userno'), page, pageNum }
  return postMis<UserSalary[]>('api/salary/queryUserList', body)
}

export const queryWaterFee = (clientId: StoredValue, copyId: StoredValue) =>
  postMis<WaterFee[]>('api/salary/queryWaterFee', { clientId, copyId: text(copyId) })

/** The ids of a customer's meter photos (joined by ","), one to three periods back. */
export const queryHistoryPic = (clientId: StoredValue, type: 1 | 2 | 3) =>
  postMis<{ fileId?: string }[]>('api/salary/queryHistoryPic', { clientId, type })
