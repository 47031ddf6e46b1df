import type { Customer } from './customerRecord'

/** A meter book: the customers whom a reader visits in one walk. */
export interface Book {
  sheetNo: string
  sheetName: string
  size: number
  copyUser: string
  street: string
  /** Account numbers of the book follow this one. */
  first: number
  /** Middle of the book's streets, BD-09 longitude and latitude. */
  point: [number, number]
  /** How many customers have been read before the day begins. */
  read?: number
  /** Share of shops among the customers. */
  shops?: number
  /** Laid over every customer: for tests that need a book of their own kind. */
  values?: Partial<Customer>
}

const oldTown: [number, number] = [118.8012, 32.0521]
const riverside: [number, number] = [118.8131, 32.0478]

export const sampleBooks: Book[] = [
  book('010201', '青石巷水厂宿舍', 5, '青石巷', 3000, oldTown),
  { ...book('010203', '青石巷片区一册', 126, '青石巷', 3150, oldTown), read: 68 },
  book('010204', '青石巷片区二册', 60, '青石巷', 3300, oldTown),
  { ...book('010207', '河东路沿街商铺', 143, '河东路', 3500, riverside), read: 122, shops: 0.85 },
  { ...book('010211', '老粮站家属院', 64, '粮站弄', 3700, riverside), read: 64 },
  book('010215', '城东第二小学及周边教职工宿舍区', 87, '学府路', 3800, riverside),
  book('010218', '河东新村', 400, '新村路', 4000, riverside),
  { ...book('010301', '城北工业园一册', 48, '园区北路', 5000, [118.79, 32.07]), copyUser: '1002' },
  { ...book('010401', '河西老街', 72, '老街', 5200, [118.772, 32.045]), copyUser: '1003' },
]

function book(
  sheetNo: string,
  sheetName: string,
  size: number,
  street: string,
  first: number,
  point: [number, number],
): Book {
  return { sheetNo, sheetName, size, street, first, point, copyUser: '1001' }
}
