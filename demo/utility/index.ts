import type { World } from '../world'
import { sampleBooks, type Book } from './books'
import type { Customer } from './customerRecord'
import { makeCustomer, openPeriod, settle, startedAnew, usageOf } from './customers'
import { update } from '../update'

export type { Book } from './books'
export type { Customer } from './customerRecord'
export { changeMeter, usageOf, zero } from './customers'

/** The utility's customers and where they stand in this reading period. */
export class Utility {
  books: Book[] = []
  private readonly customers = new Map<string, Customer>()
  private periodsLater = 0
  /** Whose meter began anew in a period that is over, and wasn't read since. */
  private readonly unsettled = new Set<Customer>()

  constructor() {
    for (const book of sampleBooks) this.addBook(book)
  }

  addBook(book: Book): void {
    this.books = [...this.books.filter(({ sheetNo }) => sheetNo !== book.sheetNo), book]
    for (let copyNo = 1; copyNo <= book.size; copyNo++) {
      const customer = makeCustomer(book, copyNo)
      openPeriod(customer, this.periodsLater)
      // A prime steps over the whole book, so exactly so many are read, scattered along the way.
      if ((copyNo * 7919) % book.size < (book.read ?? 0)) this.readAsUsual(customer)
      update(customer, book.values ?? {})
      this.customers.set(String(customer.clientId), customer)
    }
  }

  /** The next reading period begins for everybody. */
  nextPeriod(): void {
    this.periodsLater++
    this.unsettled.clear()
    for (const customer of this.customers.values()) {
      openPeriod(customer, this.periodsLater)
      if (startedAnew(customer)) this.unsettled.add(customer)
    }
  }

  /** A reading of a former period has come late. */
  countFrom(customer: Customer, reading: string): void {
    customer.preTo = reading
    if (this.unsettled.delete(customer)) settle(customer)
  }

  customer(clientId: unknown): Customer | undefined {
    return this.customers.get(String(clientId))
  }

  everybody(): Customer[] {
    return [...this.customers.values()]
  }

  booksOf(copyUser: unknown): Book[] {
    return this.books.filter((book) => book.copyUser === String(copyUser))
  }

  customersOf(copyUser: unknown): Customer[] {
    const reader = String(copyUser)
    return this.everybody().filter((customer) => customer.copyUser === reader)
  }

  customersIn(sheetNo: string): Customer[] {
    return this.everybody().filter((customer) => customer.sheetNo === sheetNo)
  }

  private readAsUsual(customer: Customer): void {
    const { newTo, preTo, avgwaterNum, maxRead } = customer
    const reading = (Number(newTo ?? preTo) + Number(avgwaterNum)) % (Number(maxRead) + 1)
    const byyl = usageOf(customer, reading)
    update(customer, { thisTO: String(reading), byyl, finished: 1, isupload: 1 })
  }
}

export function utility(world: World): Utility {
  return world.part('utility', () => new Utility())
}
