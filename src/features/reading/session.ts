import { reactive, shallowRef, toRefs } from 'vue'
import type { Gate } from './parts/gates'
import type { ReadingServices } from './phone/services'
import { findRow, readRow, writeColumns } from './phone/storedRows'
import type { MemoStart, ReadingProfile } from './profile'
import { isSent, type CodeBook, type ReadingQuery, type TaskRow } from './row'
import type { Approved } from './rules/checks'
import type { ColumnValues } from './rules/savedColumns'
import { Delivery } from './session/delivery'
import type { EntryFields } from './session/entryFields'
import { OpenBook } from './session/openBook'
import type { OpenPage } from './session/openPage'
import { OpenTask } from './session/openTask'
import { ReadingCamera } from './session/readingCamera'
import { ReadingFee } from './session/readingFee'
import { emptyState, type ReadingState } from './session/readingState'
import { SavedReading } from './session/savedReading'
import { Saving } from './session/saving'
import { Walking } from './session/walking'

/**
 * One open reading page: it brings up a customer, takes the reading, saves it by the profile's rules and goes
 * on through the book. The screen stands behind the services, so that a test can be the reader.
 */
export class ReadingSession implements OpenPage {
  readonly state: ReadingState = reactive(emptyState())
  private readonly onScreen = shallowRef<OpenTask>()
  /** All that were on screen: who comes back finds what was answered meanwhile. */
  private readonly tasks: OpenTask[] = []

  opening?: Promise<void>

  readonly fee: ReadingFee
  readonly camera = new ReadingCamera(this)
  private readonly book: OpenBook
  private readonly delivery: Delivery
  readonly walk: Walking
  readonly saved: SavedReading

  constructor(
    readonly profile: ReadingProfile,
    readonly query: ReadingQuery,
    readonly services: ReadingServices,
  ) {
    this.fee = new ReadingFee(profile, services)
    this.book = new OpenBook(profile, query, services)
    this.delivery = new Delivery(profile, services, (saved) => this.showSent(saved))
    const { camera, book, delivery } = this
    this.walk = new Walking(this, book, new Saving(this, camera, book, delivery))
    this.saved = new SavedReading(this, book, delivery)
  }

  get table() {
    return this.profile.upload.table
  }

  get codes(): CodeBook {
    return this.state.codes
  }

  get task(): OpenTask | undefined {
    return this.onScreen.value
  }

  /** What the reader types into, as long as a customer is on screen. */
  get entry(): EntryFields {
    return this.task!.entry
  }

  // ---- A customer comes on screen

  /** Brings up the customer of the query; later calls read the one on screen again. What is typed for him stays. */
  async toGetItem(): Promise<void> {
    if (this.state.busy) return
    this.opening = this.alone(async () => {
      if (this.task) await this.comeBack(this.task)
      else await this.open()
      // Who comes back from the camera has been welcomed at this customer.
      if (!this.camera.inUse) await this.pass(this.profile.welcome)
    }).finally(() => (this.opening = undefined))
    await this.opening
  }

  private async open(): Promise<void> {
    const [row, codes] = await Promise.all([this.wanted(), this.services.codes()])
    this.state.codes = codes
    this.state.missing = !row
    if (!row) return
    this.show(row, this.profile.memo.opened)
    this.book.load(row.sheetNo).catch(() => {})
  }

  private async comeBack(task: OpenTask): Promise<void> {
    const { item } = task.state
    await this.refrehDate()
    if (task.is(item)) return
    // A new period has begun since: what stands in the fields is a reading of the former one.
    await this.startAgain()
    this.book.load(item.sheetNo).catch(() => {})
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

  /** Reads the customer on screen again and keeps what is typed. */
  async refrehDate(): Promise<void> {
    const row = await this.task?.entry.refresh()
    if (row) await this.book.note(row)
  }

  /** Whoever is reached from another customer is met like the first. */
  async bringUp(row: TaskRow, memo: MemoStart): Promise<void> {
    this.show(row, memo)
    await this.pass(this.profile.welcome)
  }

  private show(row: TaskRow, memo: MemoStart): void {
    let task = this.tasks.find((each) => each.is(row))
    if (!task) {
      task = new OpenTask(this, row, this.tasks.length === 0)
      this.tasks.push(task)
    }
    if (this.task && this.task !== task) this.task.state.isOnScreen = false
    task.come(row, memo)
    this.onScreen.value = task
    // Views read the customer on screen through the page's state.
    Object.assign(this.state, toRefs(task.state))
  }

  /** Shows the customer as stored. What was typed is settled, so the arrows walk on from here. */
  async startAgain(): Promise<void> {
    const { task } = this
    const row = task && (await readRow(this.table, task.state.item))
    if (row) task.begin(row, this.profile.memo.opened)
  }

  /** Writes columns of a customer who is, or was, on screen. */
  async store(row: TaskRow, columns: ColumnValues): Promise<void> {
    await writeColumns(this.table, row, columns)
    if (this.task?.is(row)) await this.refrehDate()
  }

  // ---- The reader saves

  saveCopyMeter(): Promise<void> {
    return this.walk.saveCopyMeter()
  }

  /** What was typed over a reading that the server took meanwhile gives way to it, also once the reader has gone on. */
  private async showSent(saved: TaskRow): Promise<boolean> {
    const row = await readRow(this.table, saved)
    if (!row) return false
    await this.book.note(row)
    const task = this.tasks.find((each) => each.is(saved))
    if (isSent(row)) task?.begin(row, this.profile.memo.opened)
    return task !== undefined && task === this.task
  }

  /** Settles when no reading is on its way any more. */
  settled(): Promise<void> {
    return this.delivery.settled()
  }

  // ---- One thing at a time

  async alone(work: () => Promise<void>): Promise<void> {
    if (this.opening) await this.opening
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
    const row = this.task && (await readRow(this.table, this.task.state.item))
    if (!row) return false
    for (const gate of gates) {
      if (!(await gate({ table: this.table, row, services: this.services, approved }))) return false
    }
    return true
  }
}
