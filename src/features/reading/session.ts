import { reactive } from 'vue'
import { clockTrusted, type Gate } from './parts/gates'
import type { ReadingServices } from './phone/services'
import { findRow, photosOnRecord, readRow, writeColumns, writeReading } from './phone/storedRows'
import type { MemoStart, ReadingProfile } from './profile'
import { isSent, type ReadingQuery, type TaskRow } from './row'
import type { Approved, Facts } from './rules/checks'
import { columnsToWrite, type ColumnValues } from './rules/savedColumns'
import { Approval } from './session/approval'
import { Delivery } from './session/delivery'
import { EntryFields } from './session/entryFields'
import { OpenBook } from './session/openBook'
import type { OpenPage } from './session/openPage'
import { ReadingCamera } from './session/readingCamera'
import { ReadingFee } from './session/readingFee'
import { emptyState, type ReadingState } from './session/readingState'
import { isColleagues } from './session/colleagues'
import { SavedReading } from './session/savedReading'
import { unsaved } from './session/unsaved'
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

  /** The customer that the page was opened for, as opposed to those reached from there. */
  private openedRow?: number
  /** Nobody else was on screen yet, and nothing was saved. */
  private isFirst = false
  private cameAt = 0
  private lastSave = { at: 0, leftOnScreen: '', ledOn: false }

  constructor(
    readonly profile: ReadingProfile,
    readonly query: ReadingQuery,
    readonly services: ReadingServices,
  ) {
    this.book = new OpenBook(profile, query, services)
    this.delivery = new Delivery(profile, services, (saved) => this.showSent(saved))
    this.walk = new Walking(this, this.entry, this.book)
    this.saved = new SavedReading(this, this.entry, this.book, this.delivery)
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

  /** The save key: gates, checks and questions; then the reading is written and the next customer comes. */
  async saveCopyMeter(): Promise<void> {
    if (this.state.busy) return
    const former = this.lastSave
    const wanted = await this.walk.waitFor(() => this.alone(() => this.save()))
    if (!wanted || this.lastSave === former) return
    await this.delivery.noticeClosed
    await this.walk.turn(wanted)
  }

  private async save(): Promise<void> {
    const { item } = this.state
    if (!item || this.isTapTooMany() || isColleagues(this, item)) return
    // The reading is the one that stood there at the tap, whatever is typed meanwhile.
    const facts = await this.facts(item)
    if (!(await this.pass([clockTrusted, ...this.profile.gates]))) return
    const approved = await this.approval.of(facts)
    if (!approved || !(await this.pass(this.profile.lastGates, approved.how))) return
    await this.toCopyMeter(facts, approved.mark)
  }

  /** Wet fingers tap more than once: as long as nothing new is entered, the next taps belong to the save. */
  private isTapTooMany(): boolean {
    const { at, leftOnScreen } = this.lastSave
    return performance.now() - at < 1000 && this.onScreen === leftOnScreen
  }

  /** A save has just led on to this customer, and nothing was entered since. */
  get hasJustLedOn(): boolean {
    return this.lastSave.ledOn && this.isTapTooMany()
  }

  private get onScreen(): string {
    const { item, thisTO, checkManner, memoInfo, waterSupplement } = this.state
    return JSON.stringify([item?.rowid, thisTO, checkManner, memoInfo, waterSupplement])
  }

  private async facts(row: TaskRow): Promise<Facts> {
    const entered = this.entry.entered(row)
    await this.camera.settled()
    const all = await photosOnRecord(this.table, row)
    const photos = all.filter(({ own }) => own)
    const dials = all.filter(({ type }) => type === 'zc')
    const dial = dials.filter(({ own }) => own)
    const { save, photo } = this.profile
    const willBeNamed = { all: photos, dial, 'every dial': dials }[save.photos]
    const named = this.isFirst ? willBeNamed : []
    const earlier = { named, dial, none: [] }[photo.earlierCount ?? 'none']
    return { ...entered, photos, photoTaken: this.state.isphotoflag || earlier.length > 0 }
  }

  /** Writes the reading and brings up the next customer. Position and upload follow behind. */
  private async toCopyMeter(facts: Facts, mark: number): Promise<void> {
    const { after, upload } = this.profile
    const { services } = this
    const { screen } = services
    const online = services.online()
    if (!online && after.offline) screen.toast(after.offline)

    const saved = await this.write(facts, mark).catch(() => 'failed' as const)
    if (saved === 'failed') return screen.toast({ text: '保存失败' })
    if (!saved) return this.showAnew(facts.row)

    const sends = online && services.setting('isUploadCopyMeter')
    if (after.saved && !(sends && upload.waits)) screen.toast(after.saved)
    unsaved(this.table, saved).forget()
    const delivered = this.delivery.take(saved, sends, this.fixAge)
    // Who is shown the notice goes on when he has put it away.
    const stays = this.advances && after.notice === 'shown'
    if (stays) await this.startAgain()
    else await this.goOn(saved)
    this.noteSave(saved)
    if (sends) {
      const held = this.delivery.hold(delivered)
      if (!upload.aside) await held
    }
    if (!online && after.notice === 'shown') await services.notice?.(saved)
    if (!stays) return
    await this.delivery.noticeClosed
    await this.goOn(saved)
    this.noteSave(saved)
  }

  private noteSave({ rowid }: TaskRow): void {
    const ledOn = this.state.item?.rowid !== rowid
    this.lastSave = { at: performance.now(), leftOnScreen: this.onScreen, ledOn }
  }

  /** The server has this reading already, or a download has brought the task anew, maybe for another month. */
  private async showAnew({ rowid }: TaskRow): Promise<void> {
    await this.refrehDate()
    const { item } = this.state
    if (item?.rowid === rowid && isSent(item)) return
    this.services.screen.toast({ text: '任务已重新下载，请核对后再保存' })
  }

  private async write(facts: Facts, mark: number): Promise<TaskRow | undefined> {
    const { row, reading, usage } = facts
    if (reading === undefined) return undefined
    const { save, memo: memos } = this.profile
    const fee = await this.fee.of(row, usage)
    // A remark that was typed since the tap is this reading's as well.
    const memo = this.state.item?.rowid === row.rowid ? this.state.memoInfo : facts.memo
    const values = columnsToWrite(save, {
      ...facts,
      reading,
      memo: memos.cleanStored?.(memo) ?? memo,
      fee,
      mark,
      at: this.services.now(),
    })
    const written = await writeReading(this.table, row, values, save)
    return written ? { ...row, ...values, finished: 1, isupload: 0 } : undefined
  }

  private async goOn(saved: TaskRow): Promise<void> {
    await this.book.note(saved)
    if (!this.advances) return this.startAgain()
    const next = await this.book.nextUnread(saved)
    if (next) return this.bringUp(next, this.profile.memo.advancedTo)
    this.services.screen.toast({ text: '该表册已抄表结束！' })
    if (this.profile.after.atEnd === 'reloads') await this.startAgain()
  }

  /** A save leads on to the next unread customer. */
  private get advances(): boolean {
    const { advance } = this.profile.after
    return advance === 'setting' ? this.services.setting('isAutoCopyMeter') : advance === 'always'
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
  private async pass(gates: readonly Gate[] = [], approved?: Approved['how']): Promise<boolean> {
    if (!gates.length) return true
    const row = this.state.item && (await readRow(this.table, this.state.item))
    if (!row) return false
    for (const gate of gates) {
      if (!(await gate({ table: this.table, row, services: this.services, approved }))) return false
    }
    return true
  }
}
