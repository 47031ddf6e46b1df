import { inBound, outBound } from '@/api/warehouse'

const pages = '/pages/InventoryManagement/'
export const ENTRY = `${pages}index/index`
export const CONFIRMATION = `${pages}warehouseManagement/inStorage`
export const CORRECTION = `${pages}warehouseManagement/meterEdit`
export const RECORDS = `${pages}warehouseManagement/record`
export const RECORD_METERS = `${pages}warehouseManagement/detailList`
export const ORDERS = `${pages}outboundManagement/orderList`

/** Tells the form below that its meters are booked, in the direction of this `type`. */
export const BOOKED = 'stockBooked'

/** Both directions, as the pages name them in their `type`. */
export const sides = {
  '1': {
    type: '1',
    word: '入库',
    requests: inBound,
    form: `${pages}warehouseManagement/index`,
    /** Calibers can be put right before the meters are booked. */
    corrects: true,
  },
  '0': {
    type: '0',
    word: '出库',
    requests: outBound,
    form: `${pages}outboundManagement/index`,
    corrects: false,
  },
} as const

export type SideSettings = (typeof sides)[keyof typeof sides]

/** Without a type it is the stock-out. */
export const sideOf = (type = '0'): SideSettings => sides[type === '1' ? '1' : '0']
