import { reactive } from 'vue'
import type { Gate } from './parts/gates'
import type { ReadingServices } from './phone/services'
import { findRow, readRow, writeColumns } from './phone/storedRows'
import type { MemoStart, ReadingProfile } from './profile'
import { isSent, type ReadingQuery, type TaskRow } from './row'
import type { Approved } from './rules/checks'
import type { ColumnValues } from './rules/savedColumns'
import { Approval } from './session/approval'
import { Delivery } from './session/delivery'
import { EntryFields } from './session/entryFields'
import { OpenBook } from './session/openBook'
import type { OpenPage } from './session/openPage'
import { ReadingCamera } from './session/readingCamera'
import { ReadingFee } from './session/readingFee'
import { emptyState, type ReadingState } from './session/readingState'
import { SavedReading } from './session/savedReading'
import { Saving } from './session/saving'
import { Walking } from './session/walking'

/** In so many milliseconds a reader doesn't get from one meter to another. */
const LONGEST_STANDING = 10_000

/**
 * One open reading page: it brings up a customer, takes the reading, saves it by the profile's rules and goes
 * on through the book. The screen stands behind the services, so that a test can be the reader.
 */
export class ReadingSession implements OpenPage {
  readonly state: ReadingState = reactive(emptyState())

  private readonly fee = new ReadingFee(this)
  readonly entry = new EntryFields(this, this.fee)
  readonly camera = new ReadingCamera(this, (reading) => this.entry.checkNumber(reading))
  private readonly approval = new Approval(this, () => this.camera.showCamera())
  private readonly book: OpenBook
  private readonly delivery: Delivery
  readonly walk: Walking
  readonly saved: SavedReading
  private readonly saving: Saving

  /** The customer that the page was opened for, as opposed to those reached from there. */
  private openedRow?: number
  isFirst = false
  private cameAt = 0

  constructor(
    readonly profile: ReadingProfile,
    readonly query: ReadingQuery,
    readonly services: ReadingServices,
  ) {
    this.book = new OpenBook(profile, query, services)
    this.delivery = new Delivery(profile, services, (saved) => this.showSent(saved))
    this.walk = new Walking(this, this.entry, this.book)
    this.saved = new SavedReading(this, this.entry, this.book, this.delivery)
    const { entry, camera, fee, approval, book, delivery, walk } = this
    this.saving = new Saving(this, { entry, camera, fee, approval, book, delivery, walk })
  }

  get table() {
    return this.profile.upload.table
  }

  get fixAge(): number {
    return Math.min(LONGEST_STANDING, performance.now() - this.cameAt)
  }

  // ---- A customer comes on screen

  /** Brings up the customer of the query; later calls read the one on screen again. What is typed stays. */
  toGetItem(): Promise<void> {
    return this.alone(async () => {
      if (this.state.item) await this.refrehDate()
      else await this.open()
      // Who comes back from the camera has been welcomed at this customer.
      if (!this.camera.inUse) await this.pass(this.profile.welcome)
    })
  }

  private async open(): Promise<void> {
    const [row, codes] = await Promise.all([this.wanted(), this.services.codes()])
    this.state.codes = codes
    this.state.missing = !row
    if (!row) return
    this.openedRow = row.rowid
    this.show(row, this.profile.memo.opened)
    this.isFirst = true
    this.book.load(row.sheetNo).catch(() => {})
  }

  /** A menu opens the page without a customer. */
  private wanted(): Promise<TaskRow | undefined> {
    if (this.query.clientId) return findRow(this.table, this.query)
    return this.services.screen.byAccount((account) => this.findAccount(account))
  }

  private async findAccount(clientId: string): Promise<TaskRow | undefined> {
    const row = await readRow(this.table, { rowid: 0, clientId })
    if (!row) this.services.screen.toast({ text: '未查找到数据' })
    return row
  }

  /** Brings up a customer by his number, from whatever book. The arrows then walk that one. */
  find(clientId: string): Promise<void> {
    return this.alone(async () => {
      const row = await this.findAccount(clientId)
      if (row) await this.bringUp(row, this.profile.memo.opened)
    })
  }

  /** On screen is still the customer that the page was opened for. */
  get isOpened(): boolean {
    return this.state.item?.rowid === this.openedRow
  }

  /** Reads the customer on screen again and keeps what is typed. */
  async refrehDate(): Promise<void> {
    const row = this.state.item && (await readRow(this.table, this.state.item))
    // The reader may have walked on meanwhile.
    if (!row || this.state.item?.clientId !== row.clientId) return
    this.entry.renew(row)
    await this.book.note(row)
  }

  /** Whoever is reached from another customer is met like the first. */
  async bringUp(row: TaskRow, memo: MemoStart): Promise<void> {
    this.show(row, memo)
    await this.pass(this.profile.welcome)
  }

  private show(row: TaskRow, memo: MemoStart): void {
    this.isFirst = false
    if (this.state.item?.rowid !== row.rowid) this.cameAt = performance.now()
    this.approval.forget()
    this.entry.begin(row, memo)
  }

  /** Shows the customer as stored. What was typed is settled, so the arrows walk on from here. */
  async startAgain(): Promise<void> {
    const row = this.state.item && (await readRow(this.table, this.state.item))
    if (row) this.show(row, this.profile.memo.opened)
  }

  /** Writes columns of a customer who is, or was, on screen. */
  async store(row: TaskRow, columns: ColumnValues): Promise<void> {
    await writeColumns(this.table, row, columns)
    if (this.state.item?.rowid === row.rowid) await this.refrehDate()
  }

  /** Shows a fee that somebody else has worked out, as long as its customer is on screen. */
  takeFee({ rowid }: TaskRow, fee: string): void {
    if (this.state.item?.rowid === rowid) this.state.thisWaterFee = fee
  }

  // ---- The reader saves

  saveCopyMeter(): Promise<void> {
    return this.saving.start()
  }

  get hasJustLedOn(): boolean {
    return this.saving.hasJustLedOn
  }

  /** What was typed over a reading that the server took meanwhile gives way to it. */
  private async showSent(saved: TaskRow): Promise<boolean> {
    const row = await readRow(this.table, saved)
    if (row) await this.book.note(row)
    if (!row || saved.rowid !== this.state.item?.rowid) return false
    if (isSent(row)) this.show(row, this.profile.memo.opened)
    return true
  }

  /** Settles when no reading is on its way any more. */
  settled(): Promise<void> {
    return this.delivery.settled()
  }

  // ---- One thing at a time

  async alone(work: () => Promise<void>): Promise<void> {
    if (this.state.busy) return
    this.state.busy = true
    try {
      await work()
    } finally {
      this.state.busy = false
    }
  }

  /** Every gate must open, one after the other. */
  async pass(gates: readonly Gate[] = [], approved?: Approved['how']): Promise<boolean> {
    if (!gates.length) return true
    const row = this.state.item && (await readRow(this.table, this.state.item))
    if (!row) return false
    for (const gate of gates) {
      if (!(await gate({ table: this.table, row, services: this.services, approved }))) return false
    }
    return true
  }
}
