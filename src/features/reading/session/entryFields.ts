import { codeOf } from '@/common/coded'
import { spellOut } from '@/common/dictionary'
import { flag, number, text } from '@/common/stored'
import { unsavedFigure } from '@/common/tasks'
import type { MemoStart } from '../profile'
import { readRow, writeColumns } from '../phone/storedRows'
import { isSettled, isSent, readable, savedUsage, type TaskRow } from '../row'
import { demandsPhoto, usageInDoubt, type Facts } from '../rules/checks'
import { verdictOn } from '../rules/reference'
import { typedNumber, wholePart } from '../rules/typedText'
import { figuresOf, readingOf, usageOf } from '../rules/usage'
import type { Kit } from './kit'
import { emptyEntry, type Entry, type TaskState } from './readingState'
import { tellIfColleagues } from './colleagues'
import { typedParts, unsaved } from './unsaved'

function memoOf(row: TaskRow, start: MemoStart): string {
  if (start === 'empty') return ''
  // Whoever saved a reading without the previous memo doesn't want it.
  const previous = start === 'ownOrPrevious' && !flag(row.finished)
  return text(row.memoInfo) || (previous ? text(row.preMemoInfo) : '')
}

const savedFigure = (row: TaskRow) => ({ thisTO: text(row.thisTO), usedWater: savedUsage(row) })

/** What stands in the fields of a task, and what follows from it while the reader types. */
export class EntryFields {
  /** What stood there before the reader typed. */
  private cameWith: Entry = emptyEntry()

  constructor(
    private readonly kit: Kit,
    private readonly state: TaskState,
  ) {}

  /** Fills the fields for a customer who comes on screen: as stored, or as he was left. */
  begin(row: TaskRow, memo: MemoStart): void {
    const { state } = this
    if (isSent(row)) this.endCorrection(row)
    const typed = this.typedBefore(row)
    this.cameWith = this.storedEntry(row, memo)
    state.item = readable(row, this.kit.codes)
    // What he is typing goes on.
    state.isGiven ||= state.thisTO !== typed.thisTO
    state.staysOpen = !state.isGiven || this.isCorrected(row)
    // A reading that stands as it is can still get a memo.
    const { memoInfo = this.cameWith.memoInfo } = typed
    Object.assign(state, this.cameWith, this.locked ? { memoInfo } : typed)
    state.cameBack = !this.locked && Boolean(typed.thisTO)
    this.calculate()
  }

  /** What was typed and not saved. Without its reading, what was added to a saved one couldn't be. */
  private typedBefore(row: TaskRow): Partial<Entry> {
    const typed = unsaved(this.kit, row).entry()
    const isAdded = 'waterSupplement' in typed || 'extrateFee' in typed
    const needsSaved = isAdded && flag(row.finished) && !this.kit.profile.entry.startsWithStored
    return needsSaved ? { ...savedFigure(row), ...typed } : typed
  }

  /** What was typed over a reading that the server has by now can't be saved any more. */
  private endCorrection(row: TaskRow): void {
    const { table, services } = this.kit
    const draft = unsaved(this.kit, row)
    const figure = unsavedFigure(table, { ...row, isupload: 0 })
    const { memoInfo } = draft.entry()
    draft.forget()
    const isOtherMemo = memoInfo && memoInfo !== text(row.memoInfo)
    const lost = [
      figure && `${figure.label}${figure.typed}（已上传的是${figure.saved}）`,
      isOtherMemo && `备注“${memoInfo}”`,
    ].filter(Boolean)
    const customer = text(row.clientName) || text(row.clientId)
    if (lost.length)
      void services.screen.tell(`${customer}的抄表数据已上传，没有保存${lost.join('和')}`)
  }

  private storedEntry(row: TaskRow, memo: MemoStart): Entry {
    const { profile, codes } = this.kit
    const stored = profile.entry.startsWithStored && {
      thisTO: text(row.thisTO),
      thisWaterFee: text(row.thiswaterfee),
    }
    // Who corrects a saved reading doesn't type again what belongs to it.
    const added = flag(row.finished) && {
      waterSupplement: text(row.waterSupplement),
      extrateFee: text(row.extrateFee),
    }
    const memoInfo = memoOf(row, memo)
    return {
      ...emptyEntry(),
      ...stored,
      ...added,
      memoInfo: profile.memo.clean?.(memoInfo) ?? memoInfo,
      checkManner: codeOf(spellOut(row.checkManner, codes.checkManner)),
    }
  }

  /** Another figure waits over the saved reading. */
  isCorrected(row: TaskRow): boolean {
    return flag(row.finished) && unsavedFigure(this.kit.table, row) !== undefined
  }

  /** Reads the customer's row again. What is typed stays, unless the reading stands as it is by now. */
  async refresh(): Promise<TaskRow | undefined> {
    const { profile, codes, table } = this.kit
    const row = await readRow(table, this.state.item)
    if (!row) return undefined
    const { state, locked, typesUsage: typedBefore } = this
    state.item = readable(row, codes)
    state.staysOpen ||= this.isCorrected(row)
    if (this.locked && !locked) this.begin(row, profile.memo.opened)
    // The row now says that nobody can read this dial: the usage is to be typed, and that of a reading goes.
    else if (this.typesUsage && !typedBefore) state.usedWater = undefined
    // The dial can be read again: nobody has typed the reading that followed from a usage.
    else if (typedBefore && !this.typesUsage) state.isGiven = true
    this.calculate()
    return row
  }

  /** The reading is saved. A figure that was typed since the tap waits over it: the reader has seen a slip. */
  settle(saved: TaskRow): void {
    const { state } = this
    const draft = unsaved(this.kit, saved)
    // He may have left, opened the customer again and typed there.
    const reckoned = this.typesUsage ? 'thisTO' : 'usedWater'
    const waiting = { ...state, ...draft.entry(), [reckoned]: state[reckoned] }
    if (typedParts.some((part) => waiting[part] !== state[part])) return
    const added = this.addedBefore(saved)
    const typed = typedNumber(state.thisTO)
    // He may be about to add a digit to the same figure.
    const isRead =
      typed === undefined || (state.isGiven && typed === typedNumber(text(saved.thisTO)))
    if (isRead && !Object.keys(added).length) draft.forget()
    else draft.keep(state, { ...state, ...added, thisTO: '', usedWater: undefined })
  }

  /** What was saved with the reading, where something else stands in its field by now. */
  private addedBefore(saved: TaskRow): Partial<Entry> {
    const now = { waterSupplement: this.supplement, extrateFee: number(this.state.extrateFee) }
    const { columns } = this.kit.profile.save
    const changed = (['waterSupplement', 'extrateFee'] as const).filter(
      (column) => columns.includes(column) && now[column] !== number(saved[column]),
    )
    return Object.fromEntries(changed.map((column) => [column, text(saved[column])]))
  }

  /** At the end of the book the saved customer stays, with his fields open: what is typed from now on corrects them. */
  keepOpen(saved: TaskRow): void {
    const { state } = this
    const { thisTO, memoInfo } = saved
    const before = { ...this.addedBefore(saved), thisTO: text(thisTO), memoInfo: text(memoInfo) }
    this.cameWith = { ...state, ...before }
    state.staysOpen = true
    state.cameBack = false
  }

  /** Nothing can be typed: the reading is saved, and can't be corrected here. */
  get locked(): boolean {
    const { item, staysOpen } = this.state
    if (!flag(item.finished)) return false
    return isSettled(item) || !(this.kit.profile.entry.correctable || staysOpen)
  }

  /** The keypad changes the end of what stands there. A given figure gives way as a whole: nobody means 638640 or 63640. */
  typeByKeypad(typed: string): void {
    const { thisTO, usedWater, isGiven } = this.state
    const given = this.typesUsage ? text(usedWater) : thisTO
    const figure = isGiven ? typed.slice(given.length) : typed
    if (this.typesUsage) this.thisTONumber(figure)
    else this.checkNumber(figure)
  }

  /** Takes the reading as typed and works out the usage. */
  checkNumber(typed: string): void {
    const { state } = this
    const { clean, maxLength } = this.kit.profile.entry
    if (this.locked) return
    state.thisTO = clean(typed, state.item).slice(0, maxLength)
    state.cameBack = false
    state.isGiven = false
    this.calculate()
    this.keepTyped()
  }

  /** Where nobody can read the dial the usage is typed, and the reading follows from it. */
  thisTONumber(typedUsage: string): void {
    const { state } = this
    state.usedWater = typedNumber(wholePart(typedUsage))
    state.cameBack = false
    state.isGiven = false
    this.calculate()
    this.keepTyped()
  }

  /** What stood there before the reader typed stands there again. */
  dropFigure(): void {
    const { thisTO } = this.cameWith
    Object.assign(this.state, { thisTO, usedWater: undefined, isGiven: true })
    this.calculate()
    this.keepTyped()
  }

  /** Who adds something to a saved reading doesn't type that again. */
  private takeSaved(): void {
    const { state } = this
    const { item } = state
    if (state.thisTO || !flag(item.finished)) return
    Object.assign(state, savedFigure(item), { isGiven: true })
  }

  typeSupplement(typed: string): void {
    this.takeSaved()
    this.state.waterSupplement = wholePart(typed)
    this.calculate()
    this.keepTyped()
  }

  typeExtraFee(typed: string): void {
    this.takeSaved()
    this.state.extrateFee = typed.replace(/[^\d.]/g, '')
    this.keepTyped()
  }

  typeMemo(typed: string): void {
    this.state.memoInfo = this.kit.profile.memo.clean?.(typed) ?? typed
    this.keepTyped()
  }

  /** Takes the way in which the reading was come by. */
  async getType(checkManner: string): Promise<void> {
    const { state, kit } = this
    const { codes, profile, table } = kit
    const { keepsMethod } = profile.entry
    if (keepsMethod && tellIfColleagues(kit, state.item)) return
    state.checkManner = checkManner
    // What is stored at once is none of what waits to be saved.
    if (keepsMethod) this.cameWith.checkManner = checkManner
    this.keepTyped()
    if (!keepsMethod) return
    await writeColumns(table, state.item, { checkManner: spellOut(checkManner, codes.checkManner) })
    await this.refresh()
  }

  /** The memo was typed, or thought over, since the customer came. */
  get hasNewMemo(): boolean {
    return this.state.memoInfo !== this.cameWith.memoInfo
  }

  /** This memo is stored: it counts as the one that the customer came with. */
  memoIsKept(memoInfo: string): void {
    this.cameWith.memoInfo = memoInfo
    this.keepTyped()
  }

  private keepTyped(): void {
    const { state } = this
    // A figure that arrives once the reader has gone on isn't one that he has typed.
    if (!state.isOnScreen) return
    // An empty field corrects nothing where it shows the saved reading.
    const before = this.kit.profile.entry.startsWithStored ? '' : this.cameWith.thisTO
    unsaved(this.kit, state.item).keep({ ...state, thisTO: state.thisTO || before }, this.cameWith)
  }

  /** All that the reader has entered, to tell later whether anything is new. */
  get snapshot(): string {
    const { thisTO, checkManner, memoInfo, waterSupplement } = this.state
    return JSON.stringify([thisTO, checkManner, memoInfo, waterSupplement])
  }

  /** The usage is typed instead of the reading. */
  get typesUsage(): boolean {
    return Boolean(this.kit.profile.entry.typedUsage?.(this.state.item))
  }

  /** Explains a usage that the previous reading alone doesn't. */
  get figures(): string {
    const { item, thisTO, usedWater } = this.state
    if (this.typesUsage) return ''
    const given = [this.kit.profile.usage, typedNumber(thisTO), item, this.supplement] as const
    return usageOf(...given) === usedWater ? figuresOf(...given) : ''
  }

  /** Whether an arrow may save the reading. One that was typed on an earlier visit only the save key saves. */
  get justTyped(): boolean {
    const { thisTO, cameBack, item } = this.state
    return thisTO !== '' && !cameBack && !flag(item.isupload)
  }

  /** What stands in the field isn't what would be sent. */
  get isUnsaved(): boolean {
    const { thisTO, cameBack, item } = this.state
    if (flag(item.isupload)) return false
    if (!flag(item.finished)) return cameBack
    const isEmpty = thisTO === '' && !this.kit.profile.entry.startsWithStored
    return !isEmpty && typedNumber(thisTO) !== typedNumber(text(item.thisTO))
  }

  /** Tells what would be sent instead of what stands in the fields; '' where that is the same. */
  get unsavedNote(): string {
    const { savedUsage } = this
    const { item, usedWater = savedUsage } = this.state
    if (this.locked) return ''
    if (this.isUnsaved)
      return flag(item.finished) ? `已保存的是 ${text(item.thisTO)}` : '上次录入，还没有保存'
    // Since the save the row has changed, as by an exchange of the meter, and the same reading means another usage.
    const isOther = savedUsage !== undefined && savedUsage !== usedWater
    return isOther ? `已保存的水量是 ${savedUsage}` : ''
  }

  /** The usage that was saved; nothing on screens that save none. */
  private get savedUsage(): number | undefined {
    const { columns } = this.kit.profile.save
    return columns.includes('byyl') ? savedUsage(this.state.item) : undefined
  }

  /** Whether the saved reading could only be saved with a photo. */
  get needsPhoto(): boolean {
    const { item } = this.state
    if (!flag(item.finished)) return false
    const saved = { reading: typedNumber(text(item.thisTO)), usage: savedUsage(item) }
    return demandsPhoto(this.kit.profile.checks, { ...this.entered, ...saved })
  }

  /** What the checks go by, but for the photos on the phone. */
  get entered(): Omit<Facts, 'photos'> {
    const { state } = this
    const { profile, services } = this.kit
    const { item: row, isOpened } = state
    return {
      row,
      reading: typedNumber(state.thisTO),
      usage: state.usedWater,
      supplement: this.supplement,
      extraFee: number(state.extrateFee),
      memo: state.memoInfo,
      checkManner: state.checkManner,
      reference: profile.reference?.of(row, isOpened),
      mayReadLower: profile.mayReadLower(row),
      photoTaken: state.isphotoflag,
      shownFee: state.thisWaterFee,
      setting: services.setting,
    }
  }

  /** Water that passed beside the meter counts here. */
  get takesSupplement(): boolean {
    const { profile, services } = this.kit
    const { supplement } = profile.entry
    return supplement === 'always' || (Boolean(supplement) && services.setting('isShowMakeMeter'))
  }

  /** What was typed there before the field was switched off counts no more. */
  get supplement(): number {
    return this.takesSupplement ? Math.trunc(number(this.state.waterSupplement)) : 0
  }

  private calculate(): void {
    const { state, supplement } = this
    const { profile } = this.kit
    const { item } = state
    if (this.typesUsage) {
      const reading = readingOf(profile.usage, state.usedWater, item, supplement)
      state.thisTO = reading === undefined ? '' : String(reading)
      return this.judge()
    }
    const usage = usageOf(profile.usage, typedNumber(state.thisTO), item, supplement)
    state.usedWater = (this.locked ? this.savedUsage : undefined) ?? usage
    this.judge()
    // A reading that was sent keeps the fee that the server named.
    if (profile.liveFee && !flag(item.isupload)) void this.showFee()
  }

  private judge(): void {
    const facts = { ...this.entered, photos: [] }
    const { usage, row } = facts
    this.state.verdict =
      usage === undefined
        ? verdictOn(savedUsage(row), row)
        : verdictOn(usage, row, usageInDoubt(this.kit.profile.checks, facts))
  }

  /** Shows the fee of what is typed. One that comes late never replaces that of a newer text. */
  private async showFee(): Promise<void> {
    const { state } = this
    const { profile, fee: fees } = this.kit
    const { usedWater } = state
    const isPriced = usedWater !== undefined && usedWater >= 0
    if (!isPriced && profile.liveFee?.lastStays) return
    const fee = await fees.of(state.item, usedWater)
    if (state.usedWater !== usedWater) return
    state.thisWaterFee = fee
    const isMissing = isPriced && !fee && state.isOnScreen
    if (isMissing && (await fees.offerPrices())) await this.showFee()
  }
}
