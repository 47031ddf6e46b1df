import { forEdition } from '@/config/forEdition'

interface TasksEdition {
  /** The page with the customers of a book. */
  customerList: string
  /** A bar above the books looks customers up; `opens` takes the first hit straight to its reading screen. */
  bookSearch: { shown: boolean; opens: boolean; byWaterState: boolean }
  /** The areas can be searched like the books. */
  areaSearch: boolean
  /** Search conditions of the customer lists after those that all have. */
  listSearch: readonly ('copyNo' | 'meterNo' | 'sealNo' | 'copyMeterId' | 'meterNumber')[]
  /** A book opens only near its meters, when the reader has switched that on. */
  bookFence: boolean
  /** The customer list can be sorted and asks the server how far a reader may stand from a meter. */
  listSorting: boolean
  /** The done list begins with the latest reading. */
  newestDoneFirst: boolean
  showsMeterNumber: boolean
  /** The upload page tells the readings due this month. */
  monthlyTotal: boolean
  /** The upload page tells the usage of each book. */
  usageByBook: boolean
}

const usual: TasksEdition = {
  customerList: '/pages/data/copyMeterList',
  bookSearch: { shown: false, opens: false, byWaterState: false },
  areaSearch: false,
  listSearch: ['copyNo'],
  bookFence: false,
  listSorting: false,
  newestDoneFirst: false,
  showsMeterNumber: false,
  monthlyTotal: false,
  usageByBook: false,
}

const searchBar = { shown: true, opens: false, byWaterState: false }
const searchOpens = { ...searchBar, opens: true }

export const tasksEdition = forEdition(usual, {
  brodmere: {
    customerList: '/pages/data/copyMeterListBrodmere',
    listSearch: ['meterNo', 'copyNo'],
  },
  danvick: { usageByBook: true, listSearch: ['copyNo', 'sealNo'] },
  ferrant: { customerList: '/pages/data/copyMeterListFerrant' },
  imbrel: { listSearch: ['copyNo', 'copyMeterId', 'meterNumber'], showsMeterNumber: true },
  korvel: {
    bookSearch: { ...searchOpens, byWaterState: true },
    areaSearch: true,
    listSearch: ['copyNo', 'meterNo'],
  },
  lantero: { bookSearch: searchOpens, newestDoneFirst: true },
  ostrevan: { bookSearch: searchBar },
  pirrowe: { bookSearch: searchBar, bookFence: true, listSorting: true, monthlyTotal: true },
  wendrack: { bookSearch: searchOpens },
})
