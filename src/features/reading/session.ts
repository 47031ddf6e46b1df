import { reactive } from 'vue'
import { codeOf } from '@/common/coded'
import { spellOut } from '@/common/dictionary'
import { flag, number, text } from '@/common/stored'
import { Approval } from './session/approval'
import { Book } from './session/openBook'
import { Camera } from './session/readingCamera'
import { Delivery } from './session/delivery'
import { Fee } from './session/readingFee'
import { clockTrusted, type Gate } from './parts/gates'
import type { OpenPage } from './session/openPage'
import type { MemoStart, ReadingProfile } from './profile'
import { colleagueOf, isSent, readable, savedUsage, type ReadingQuery, type TaskRow } from './row'
import { demandsPhoto, usageInDoubt, type Approved, type Facts } from './rules/checks'
import { typedNumber, wholePart } from './rules/typedText'
import { verdictOn } from './rules/reference'
import { columnsToWrite, emptied, type ColumnValues } from './rules/savedColumns'
import { readingOf, usageOf } from './rules/usage'
import type { Direction } from './rules/walk'
import type { ReadingServices } from './phone/services'
import { emptyEntry, emptyState, type Entry, type ReadingState } from './session/readingState'
import { findRow, photosOnRecord, readRow, writeColumns, writeReading } from './phone/storedRows'
import { unsaved } from './session/unsaved'

/** In so many milliseconds a reader doesn't get from one meter to another. */
const LONGEST_STANDING = 10_000

function memoOf(row: TaskRow, start: MemoStart): string {
  if (start === 'empty') return ''
  // Whoever saved a reading without the previous memo doesn't want it.
  const previous = start === 'ownOrPrevious' && !flag(row.finished)
  return text(row.memoInfo) || (previous ? text(row.preMemoInfo) : '')
}

/**
 * One open reading page: it brings up a customer, takes the reading, saves it by the profile's rules and goes
 * on through the book. The screen stands behind the services, so that a test can be the reader.
 */
export class ReadingSession implements OpenPage {
  readonly state: ReadingState = reactive(emptyState())

  private readonly book: Book
  private readonly delivery: Delivery
  private readonly fee = new Fee(this)
  private readonly approval = new Approval(this, () => this.camera.showCamera())
  readonly camera = new Camera(this, (reading) => this.checkNumber(reading))
  /** The customer that the page was opened for, as opposed to those reached from there. */
  private openedRow?: number
  /** What stood in the fields before the reader typed. */
  private cameWith: Entry = emptyEntry()
  /** Nobody else was on screen yet, and nothing was saved. */
  private isFirst = false
  private cameAt = 0
  /** A reading is being saved, and where the reader wants to go then. */
  private saving?: { then: Direction | undefined }
  private lastSave = { at: 0, leftOnScreen: '', ledOn: false }

  constructor(
    readonly profile: ReadingProfile,
    readonly query: ReadingQuery,
    readonly services: ReadingServices,
  ) {
    this.book = new Book(profile, query, services)
    this.delivery = new Delivery(profile, services, (saved) => this.showSent(saved))
  }

  get table() {
    return this.profile.upload.table
  }

  get fixAge(): number {
    return Math.min(LONGEST_STANDING, Date.now() - this.cameAt)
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
    const typedBefore = this.typesUsage
    this.state.item = readable(row, this.state.codes)
    // Nobody can read this dial, it turns out: the usage is no longer that of a reading.
    if (this.typesUsage && !typedBefore) this.state.usedWater = undefined
    this.calculate()
    await this.book.note(row)
  }

  /** Whoever is reached from another customer is met like the first. */
  private async bringUp(row: TaskRow, memo: MemoStart): Promise<void> {
    this.show(row, memo)
    await this.pass(this.profile.welcome)
  }

  private show(row: TaskRow, memo: MemoStart): void {
    const { entry, memo: memos } = this.profile
    const stored = entry.startsWithStored && {
      thisTO: text(row.thisTO),
      thisWaterFee: text(row.thiswaterfee),
    }
    // Who corrects a saved reading doesn't type again what belongs to it.
    const added = flag(row.finished) && {
      waterSupplement: text(row.waterSupplement),
      extrateFee: text(row.extrateFee),
    }
    const memoInfo = memoOf(row, memo)
    this.cameWith = {
      ...emptyEntry(),
      ...stored,
      ...added,
      memoInfo: memos.clean?.(memoInfo) ?? memoInfo,
      checkManner: codeOf(spellOut(row.checkManner, this.state.codes.checkManner)),
    }
    this.isFirst = false
    const waiting = unsaved(this.table, row)
    if (isSent(row)) waiting.forget()
    if (this.state.item?.rowid !== row.rowid) this.cameAt = Date.now()
    const typed = waiting.entry()
    Object.assign(this.state, this.cameWith, typed, {
      item: readable(row, this.state.codes),
      cameBack: Boolean(typed?.thisTO),
    })
    this.approval.forget()
    this.calculate()
  }

  // ---- The reader types

  /** Takes the reading as typed and works out the usage. */
  checkNumber(typed: string): void {
    const { clean, maxLength } = this.profile.entry
    const { item } = this.state
    if (!item) return
    this.state.thisTO = clean(typed, item).slice(0, maxLength)
    this.state.cameBack = false
    this.calculate()
    this.keepTyped()
  }

  typeSupplement(typed: string): void {
    this.state.waterSupplement = wholePart(typed)
    this.calculate()
    this.keepTyped()
  }

  typeExtraFee(typed: string): void {
    this.state.extrateFee = typed
    this.keepTyped()
  }

  typeMemo(typed: string): void {
    this.state.memoInfo = this.profile.memo.clean?.(typed) ?? typed
    this.keepTyped()
  }

  private keepTyped(): void {
    const { state, cameWith } = this
    if (state.item) unsaved(this.table, state.item).keep(state, cameWith)
  }

  /** The usage of the customer on screen is typed instead of the reading. */
  get typesUsage(): boolean {
    const { item } = this.state
    return Boolean(item && this.profile.entry.typedUsage?.(item))
  }

  /** Where nobody can read the dial the usage is typed, and the reading follows from it. */
  thisTONumber(typedUsage: string): void {
    this.state.usedWater = typedNumber(wholePart(typedUsage))
    this.state.cameBack = false
    this.calculate()
    this.keepTyped()
  }

  private get supplement(): number {
    return Math.trunc(number(this.state.waterSupplement))
  }

  /** Takes the way in which the reading was come by. */
  async getType(checkManner: string): Promise<void> {
    const { item, codes } = this.state
    this.state.checkManner = checkManner
    if (!item) return
    if (!this.profile.entry.keepsMethod) return this.keepTyped()
    await this.store(item, { checkManner: spellOut(checkManner, codes.checkManner) })
  }

  private calculate(): void {
    const { state, profile } = this
    const { item } = state
    if (!item) return
    if (this.typesUsage) {
      const reading = readingOf(profile.usage, state.usedWater, item, this.supplement)
      state.thisTO = reading === undefined ? '' : String(reading)
      return this.judge(item)
    }
    state.usedWater = usageOf(profile.usage, typedNumber(state.thisTO), item, this.supplement)
    this.judge(item)
    // A reading that was sent keeps the fee that the server named.
    if (profile.liveFee && !flag(item.isupload)) void this.fee.show(item)
  }

  private judge(row: TaskRow): void {
    const facts = { ...this.entered(row), photos: [] }
    const { usage } = facts
    this.state.verdict =
      usage === undefined
        ? verdictOn(savedUsage(row), row)
        : verdictOn(usage, row, usageInDoubt(this.profile.checks, facts))
  }

  // ---- The reader saves

  /** The save key: gates, checks and questions; then the reading is written and the next customer comes. */
  async saveCopyMeter(): Promise<void> {
    if (this.state.busy) return
    const former = this.lastSave
    const saving = { then: undefined as Direction | undefined }
    this.saving = saving
    await this.alone(() => this.save()).finally(() => (this.saving = undefined))
    if (!saving.then || this.lastSave === former) return
    await this.delivery.noticeClosed
    await this.turn(saving.then)
  }

  private async save(): Promise<void> {
    if (!this.state.item || this.isTapTooMany() || this.isColleagues(this.state.item)) return
    // The reading is the one that stood there at the tap, whatever is typed meanwhile.
    const facts = await this.facts(this.state.item)
    if (!(await this.pass([clockTrusted, ...this.profile.gates]))) return
    const approved = await this.approval.of(facts)
    if (!approved || !(await this.pass(this.profile.lastGates, approved.how))) return
    await this.toCopyMeter(facts, approved.mark)
  }

  /** A colleague's reading waits here for him to send it. The reader is told. */
  private isColleagues(row: TaskRow): boolean {
    const colleague = colleagueOf(row)
    if (colleague)
      this.services.screen.toast({ text: `该户已由工号${colleague}抄表，只能由其本人修改` })
    return colleague !== ''
  }

  /** Wet fingers tap more than once: as long as nothing new is entered, the next taps belong to the save. */
  private isTapTooMany(): boolean {
    const { at, leftOnScreen } = this.lastSave
    return Date.now() - at < 1000 && this.onScreen === leftOnScreen
  }

  private get onScreen(): string {
    const { item, thisTO, checkManner, memoInfo, waterSupplement } = this.state
    return JSON.stringify([item?.rowid, thisTO, checkManner, memoInfo, waterSupplement])
  }

  private async facts(row: TaskRow): Promise<Facts> {
    const entered = this.entered(row)
    const all = await photosOnRecord(this.table, row)
    const photos = all.filter(({ own }) => own)
    const dial = photos.filter(({ type }) => type === 'zc')
    const any = this.isFirst ? all : []
    const earlier = { any, dial, none: [] }[this.profile.photo.earlierCount ?? 'none']
    return { ...entered, photos, photoTaken: entered.photoTaken || earlier.length > 0 }
  }

  /** The customer on screen was read, and that took a photo. */
  get needsPhoto(): boolean {
    const { item } = this.state
    if (!item || !flag(item.finished)) return false
    const saved = { reading: typedNumber(text(item.thisTO)), usage: savedUsage(item) }
    return demandsPhoto(this.profile.checks, { ...this.entered(item), ...saved })
  }

  private entered(row: TaskRow): Omit<Facts, 'photos'> {
    const { state, profile, services } = this
    return {
      row,
      reading: typedNumber(state.thisTO),
      usage: state.usedWater,
      supplement: this.supplement,
      extraFee: number(state.extrateFee),
      memo: state.memoInfo,
      checkManner: state.checkManner,
      reference: profile.reference?.of(row, this.isOpened),
      mayReadLower: profile.mayReadLower(row),
      photoTaken: state.isphotoflag,
      shownFee: state.thisWaterFee,
      setting: services.setting,
    }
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
    this.lastSave = { at: Date.now(), leftOnScreen: this.onScreen, ledOn }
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

  /** Shows the customer as stored. What was typed is settled, so the arrows walk on from here. */
  private async startAgain(): Promise<void> {
    const row = this.state.item && (await readRow(this.table, this.state.item))
    if (row) this.show(row, this.profile.memo.opened)
  }

  /** Prints the fee notice of the customer on screen. */
  printFun(): Promise<void> {
    return this.alone(async () => {
      const { item } = this.state
      if (!item) return
      // Sent and printed would be the reading before it.
      if (this.isUnsaved) return this.services.screen.toast({ text: '本期行至未保存，请先保存' })
      await this.delivery.printFun(item)
    })
  }

  /** What was typed over a reading that the server took meanwhile gives way to it. */
  private async showSent(saved: TaskRow): Promise<boolean> {
    const row = await readRow(this.table, saved)
    if (row) await this.book.note(row)
    if (!row || saved.rowid !== this.state.item?.rowid) return false
    // The task of a new period may have waited for this reading.
    if (isSent(row) || row.scantime !== saved.scantime) this.show(row, this.profile.memo.opened)
    return true
  }

  /** Settles when no reading is on its way any more. */
  settled(): Promise<void> {
    return this.delivery.settled()
  }

  /** Shows a fee that somebody else has worked out, as long as its customer is on screen. */
  takeFee({ rowid }: TaskRow, fee: string): void {
    if (this.state.item?.rowid === rowid) this.state.thisWaterFee = fee
  }

  // ---- The reader goes on

  goLeft(): Promise<void> {
    return this.turn('back')
  }

  goRight(): Promise<void> {
    return this.turn('forward')
  }

  /** An arrow that is tapped while a reading is saved waits for that; of two impatient taps the second counts. */
  private async turn(direction: Direction): Promise<void> {
    if (this.saving) this.saving.then = direction
    else await this.alone(() => this.walk(direction))
  }

  /** The arrow keys, where a typed reading is saved instead of left behind. */
  left(): Promise<void> {
    return this.hasTyped && !this.saving ? this.saveCopyMeter() : this.goLeft()
  }

  right(): Promise<void> {
    return this.hasTyped && !this.saving ? this.saveCopyMeter() : this.goRight()
  }

  /** A swipe over the record that took this many milliseconds. */
  async swipe(direction: Direction, ms: number): Promise<void> {
    const { swipe } = this.profile.walk
    if (!swipe || ms <= (swipe.longerThan ?? 0) || ms >= (swipe.shorterThan ?? Infinity)) return
    if (swipe.savesTyped && this.justTyped) return this.saveCopyMeter()
    if (swipe.setting && !this.services.setting(swipe.setting)) return
    await (direction === 'back' ? this.left() : this.right())
  }

  private get hasTyped(): boolean {
    return Boolean(this.profile.walk.savesTyped && this.justTyped)
  }

  /** What came back from an earlier visit is saved by the key for it only. */
  private get justTyped(): boolean {
    const { thisTO, cameBack, item } = this.state
    return thisTO !== '' && !cameBack && !flag(item?.isupload)
  }

  /** What stands in the field isn't what would be sent. */
  get isUnsaved(): boolean {
    const { thisTO, cameBack, item } = this.state
    if (!item || thisTO === '' || flag(item.isupload)) return false
    return (
      cameBack || (flag(item.finished) && typedNumber(thisTO) !== typedNumber(text(item.thisTO)))
    )
  }

  private async walk(direction: Direction): Promise<void> {
    const { item } = this.state
    // The second of two quick taps on an arrow that saved would pass over the customer who came.
    if (!item || (this.lastSave.ledOn && this.isTapTooMany())) return
    await this.keepNotes(item)
    const back = direction === 'back'
    const next = await this.book.neighbour(item, direction)
    const { screen } = this.services
    if (!next) {
      return screen.toast({ text: back ? '该表册已没有上一户！' : '该表册已抄表结束！' })
    }
    if (this.profile.walk.says) screen.toast({ text: back ? '上一户' : '下一户' })
    await this.bringUp(next, this.profile.memo.walkedTo)
  }

  private async keepNotes(item: TaskRow): Promise<void> {
    const { storedOnLeaving, afterReading, cleanStored } = this.profile.memo
    const { memoInfo } = this.state
    const memo = cleanStored?.(memoInfo) ?? memoInfo
    // What is added to a saved reading belongs to it: nobody would save that one again.
    const isAdded = flag(item.finished) && memoInfo !== this.cameWith.memoInfo
    if (!(storedOnLeaving || isAdded) || memo === text(item.memoInfo)) return
    if (afterReading && !memo) return
    if (!(await writeColumns(this.table, item, { memoInfo: memo }, { onlyUnsent: true }))) return
    if (this.state.item?.rowid !== item.rowid) return
    this.cameWith.memoInfo = memoInfo
    this.keepTyped()
  }

  /** The page is covered or left: a saved reading takes its remark along. */
  async leave(): Promise<void> {
    const { item } = this.state
    if (flag(item?.finished)) await this.keepNotes(item!)
  }

  // ---- The reader changes his mind, or the row

  /** Keeps the memo of a saved reading that was changed afterwards. */
  async keepMemo(): Promise<void> {
    const { item, memoInfo } = this.state
    const { screen } = this.services
    if (!item || this.isColleagues(item)) return
    if (!memoInfo) return screen.toast({ text: '备注不能为空' })
    if (!(await writeColumns(this.table, item, { memoInfo }, { onlyUnsent: true }))) return
    unsaved(this.table, item).forget()
    screen.toast({ text: '备注保存成功', success: true })
    await this.refrehDate()
  }

  /** Takes a saved reading back, as long as the server hasn't got it. */
  cancleCopyMeter(): Promise<void> {
    return this.alone(async () => {
      const { item } = this.state
      if (!item) return
      const { cancel } = this.profile
      const { screen } = this.services
      if (await this.delivery.takeBack(item, emptied(cancel))) {
        unsaved(this.table, item).forget()
        screen.toast({ text: '取消抄表成功', success: true })
        if (cancel.leaves) return screen.leave()
      }
      await this.startAgain()
      if (this.state.item) await this.book.note(this.state.item)
    })
  }

  /** Writes columns of a customer who is, or was, on screen. */
  async store(row: TaskRow, columns: ColumnValues): Promise<void> {
    await writeColumns(this.table, row, columns)
    if (this.state.item?.rowid === row.rowid) await this.refrehDate()
  }

  // ---- One thing at a time

  private async alone(work: () => Promise<void>): Promise<void> {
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
