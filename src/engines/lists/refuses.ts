import type { Searched } from './list'

export const NOTHING_ASKED = '请输入查询条件'

/** For a search that needs at least one condition. */
export const refusesEmpty = (searched: Searched): string | false =>
  !Object.keys(searched).length && NOTHING_ASKED

/** For one that takes a single condition. */
export const refusesSeveral = (searched: Searched): string | false =>
  Object.keys(searched).length > 1 && '请输入单个查询条件'

/** For one that looks for a text. */
export const refusesNoText = (searched: Searched): string | false =>
  !Object.keys(searched).length && '查询数据不能为空'
