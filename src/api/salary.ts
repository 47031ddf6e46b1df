import { withNulls, type StoredValue } from '@/common/stored'
import { postMis } from '@/http/mis'
import { storedText } from '@/platform/storage'
import type { CopyDataPacket } from './copy'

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

export interface RefusedCustomer {
  hh: string
}

/** Without `data` every reading was taken; else it names the customers whose reading was refused. */
export const uploadOrRefuse = (packet: CopyDataPacket) =>
  postMis<RefusedCustomer[]>('api/salary/hv/uploadCopyData', packet, 'json', { once: false })

export const querySheetNoList = ({ sheetNo, page, pageNum }: Page & { sheetNo: string }) =>
  postMis<SheetSalary[]>('api/salary/querySheetNoList', {
    userNo: storedText('userno'),
    sheetNo,
    page,
    pageNum,
  })

export type SalaryTotal = Pick<SheetSalary, 'salaryTotal'>

export const querySalaryTotal = () =>
  postMis<SalaryTotal[]>('api/salary/querySalaryTotal', {
    userNo: storedText('userno'),
  })

export const queryUserList = (query: Page & { sheetNo: string; clientId: string }) => {
  const { sheetNo, clientId, page, pageNum } = query
  const body = { sheetNo, clientId, userNo: storedText('userno'), page, pageNum }
  return postMis<UserSalary[]>('api/salary/queryUserList', body)
}

export const queryWaterFee = (clientId: StoredValue, copyId: StoredValue) =>
  postMis<WaterFee[]>('api/salary/queryWaterFee', withNulls({ clientId, copyId }))

export interface HistoryPictures {
  /** Ids joined by ",". */
  fileId?: string
}

/** A customer's meter photos, one to three periods back. */
export const queryHistoryPic = (clientId: StoredValue, type: 1 | 2 | 3) =>
  postMis<HistoryPictures[]>('api/salary/queryHistoryPic', { clientId, type })
