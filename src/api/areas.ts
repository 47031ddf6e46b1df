import type { StoredValue } from '@/common/stored'
import { identity, postMis } from '@/http/mis'

export interface AreaPart {
  /** 1 asks for those of other readers, too. */
  queryAll: 0 | 1 | string
  page: number
  pageNum: number
}

/** A housing estate. */
export interface Area {
  areaName?: StoredValue
  areaCode?: StoredValue
}

export const getAreaName = ({ queryAll, page, pageNum }: AreaPart, areaName: string) => {
  const { userNo } = identity()
  return postMis<Area[]>('AppManage/getAreaName', { userNo, queryAll, areaName, page, pageNum })
}

export interface AreaBook {
  /** The book's number: the server spells it so. */
  sheeNo?: StoredValue
  sheetName?: StoredValue
  /** How many households it has. */
  copyNum?: StoredValue
}

export const getAreaSheetNo = (
  { queryAll, page, pageNum }: AreaPart,
  areaCode: string,
  sheetName: string,
) => {
  const { userNo } = identity()
  const body = { userNo, areaCode, queryAll, sheetName, page, pageNum }
  return postMis<AreaBook[]>('AppManage/getAreaSheetNo', body)
}

export interface AreaClient {
  cardName?: StoredValue
  cardNo?: StoredValue
  address?: StoredValue
  /** On the blue plate at his door. */
  BlueCardNum?: StoredValue
}

export const getSheetNoListCardNO = (
  { queryAll, page, pageNum }: AreaPart,
  sheetNo: string,
  address: string,
) =>
  postMis<AreaClient[]>('AppManage/getSheetNoListCardNO', {
    sheetNo,
    address,
    queryAll,
    page,
    pageNum,
  })
