import { codeOf } from '@/common/coded'
import { spellOut } from '@/common/dictionary'
import { flag, number, text } from '@/common/stored'
import { unsavedFigure } from '@/common/tasks'
import type { MemoStart } from '../profile'
import { isSettled, isSent, readable, savedUsage, type TaskRow } from '../row'
import { demandsPhoto, usageInDoubt, type Facts } from '../rules/checks'
import { verdictOn } from '../rules/reference'
import { typedNumber, wholePart } from '../rules/typedText'
import { figuresOf, readingOf, usageOf } from '../rules/usage'
import type { OpenPage } from './openPage'
import type { ReadingFee } from './readingFee'
import { emptyEntry, type Entry } from './readingState'
import { isColleagues } from './colleagues'
import { unsaved } from './unsaved'

function memoOf(row: TaskRow, start: MemoStart): string {
  if (start === 'empty') return ''
  // Whoever saved a reading without the previous memo doesn't want it.
  const previous = start === 'ownOrPrevious' && !flag(row.finished)
  return text(row.memoInfo) || (previous ? text(row.preMemoInfo) : '')
}

/** What stands in the fields of the customer on screen, and what follows from it while the reader types. */
export class EntryFields {
  /** What stood there before the reader typed. */
  private cameWith: Entry = emptyEntry()
  /** The figure in the field came with the customer, and nothing was typed there since. */
  private isGiven = false

  constructor(
    private readonly page: OpenPage,
    private readonly fee: ReadingFee,
  ) {}

  /** Fills the fields for a customer who comes on screen: as stored, or as he was left. */
  begin(row: TaskRow, memo: MemoStart): void {
    const { profile, state } = this.page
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
    this.cameWith = {
      ...emptyEntry(),
      ...stored,
      ...added,
      memoInfo: profile.memo.clean?.(memoInfo) ?? memoInfo,
      checkManner: codeOf(spellOut(row.checkManner, state.codes.checkManner)),
    }
    const waiting = unsaved(this.page, row)
    if (isSent(row)) waiting.forget()
    state.item = readable(row, state.codes)
    state.staysOpen = this.isCorrected(row)
    const typed = waiting.entry()
    // A reading that stands as it is can still get a remark.
    const { memoInfo: remark = this.cameWith.memoInfo } = typed
    Object.assign(state, this.cameWith, this.locked ? { memoInfo: remark } : typed)
    state.cameBack = !this.locked && Boolean(typed.thisTO)
    this.isGiven = typed.thisTO === undefined || waiting.wasSaved()
    this.calculate()
  }

  /** Another figure waits over the saved reading. */
  private isCorrected(row: TaskRow): boolean {
    return flag(row.finished) && unsavedFigure(this.page.table, row) !== undefined
  }

  /** The customer's row has changed. What is typed stays, unless the reading stands as it is by now. */
  renew(row: TaskRow): void {
    const { profile, state } = this.page
    const { locked, typesUsage: typedBefore } = this
    state.item = readable(row, state.codes)
    state.staysOpen ||= this.isCorrected(row)
    if (this.locked && !locked) return this.begin(row, profile.memo.opened)
    // Nobody can read this dial, it turns out: the usage is no longer that of a reading.
    if (this.typesUsage && !typedBefore) state.usedWater = undefined
    this.calculate()
  }

  /** Nobody follows the customer who was just saved: his fields stay open, and what is typed from now on corrects them. */
  stay({ thisTO, memoInfo }: TaskRow): void {
    const { state } = this.page
    this.cameWith = { ...state, thisTO: text(thisTO), memoInfo: text(memoInfo) }
    state.staysOpen = true
    state.cameBack = false
    this.keepTyped()
  }

  /** What was read stands as it is. */
  get locked(): boolean {
    const { profile, state } = this.page
    const { item, staysOpen } = state
    if (!item || !flag(item.finished)) return false
    return isSettled(item) || !(profile.entry.correctable || staysOpen)
  }

  /**
   * Takes what a key has made of the reading. One that came with the customer gives way to the first digit behind it:
   * nobody means 638640.
   */
  typeNumber(typed: string, isAtEnd = true): void {
    const { thisTO } = this.page.state
    const added = typed.slice(thisTO.length)
    const isNew = this.isGiven && isAtEnd && typed.startsWith(thisTO) && /^\d/.test(added)
    this.checkNumber(isNew ? added : typed)
  }

  /** Takes the reading as typed and works out the usage. */
  checkNumber(typed: string): void {
    const { profile, state } = this.page
    const { clean, maxLength } = profile.entry
    if (!state.item || this.locked) return
    state.thisTO = clean(typed, state.item).slice(0, maxLength)
    state.cameBack = false
    this.isGiven = false
    this.calculate()
    this.keepTyped()
  }

  /** Where nobody can read the dial the usage is typed, and the reading follows from it. */
  thisTONumber(typedUsage: string): void {
    const { state } = this.page
    state.usedWater = typedNumber(wholePart(typedUsage))
    state.cameBack = false
    this.calculate()
    this.keepTyped()
  }

  typeSupplement(typed: string): void {
    this.page.state.waterSupplement = wholePart(typed)
    this.calculate()
    this.keepTyped()
  }

  typeExtraFee(typed: string): void {
    this.page.state.extrateFee = typed.replace(/[^\d.]/g, '')
    this.keepTyped()
  }

  typeMemo(typed: string): void {
    const { profile, state } = this.page
    state.memoInfo = profile.memo.clean?.(typed) ?? typed
    this.keepTyped()
  }

  /** Takes the way in which the reading was come by. */
  async getType(checkManner: string): Promise<void> {
    const { profile, state } = this.page
    const { item, codes } = state
    if (item && profile.entry.keepsMethod && isColleagues(this.page, item)) return
    state.checkManner = checkManner
    if (!item) return
    if (!profile.entry.keepsMethod) return this.keepTyped()
    await this.page.store(item, { checkManner: spellOut(checkManner, codes.checkManner) })
  }

  /** The memo was typed, or thought over, since the customer came. */
  get hasNewMemo(): boolean {
    return this.page.state.memoInfo !== this.cameWith.memoInfo
  }

  /** This memo is stored: it counts as the one that the customer came with. */
  memoIsKept({ rowid }: TaskRow, memoInfo: string): void {
    if (this.page.state.item?.rowid !== rowid) return
    this.cameWith.memoInfo = memoInfo
    this.keepTyped()
  }

  private keepTyped(): void {
    const { profile, state } = this.page
    if (!state.item) return
    // An empty field corrects nothing where it shows the saved reading.
    const before = profile.entry.startsWithStored ? '' : this.cameWith.thisTO
    unsaved(this.page, state.item).keep({ ...state, thisTO: state.thisTO || before }, this.cameWith)
  }

  /** The usage of the customer on screen is typed instead of the reading. */
  get typesUsage(): boolean {
    const { profile, state } = this.page
    return Boolean(state.item && profile.entry.typedUsage?.(state.item))
  }

  /** Explains a usage that the previous reading alone doesn't. */
  get figures(): string {
    const { profile, state } = this.page
    const { item, thisTO, usedWater } = state
    if (!item || this.typesUsage) return ''
    const given = [profile.usage, typedNumber(thisTO), item, this.supplement] as const
    return usageOf(...given) === usedWater ? figuresOf(...given) : ''
  }

  /** What came back from an earlier visit is saved by the key for it only. */
  get justTyped(): boolean {
    const { thisTO, cameBack, item } = this.page.state
    return thisTO !== '' && !cameBack && !flag(item?.isupload)
  }

  /** What stands in the field isn't what would be sent. */
  get isUnsaved(): boolean {
    const { profile, state } = this.page
    const { thisTO, cameBack, item } = state
    const isEmpty = thisTO === '' && !profile.entry.startsWithStored
    if (!item || isEmpty || flag(item.isupload)) return false
    return (
      cameBack || (flag(item.finished) && typedNumber(thisTO) !== typedNumber(text(item.thisTO)))
    )
  }

  /** Tells what would be sent instead of what stands in the fields; '' where that is the same. */
  get unsavedNote(): string {
    const { savedUsage } = this
    const { item, usedWater = savedUsage } = this.page.state
    if (!item || this.locked) return ''
    if (this.isUnsaved)
      return flag(item.finished) ? `已保存的是 ${text(item.thisTO)}` : '上次录入，还没有保存'
    // The meter turned out to be another one since.
    const isOther = savedUsage !== undefined && savedUsage !== usedWater
    return isOther ? `已保存的水量是 ${savedUsage}` : ''
  }

  /** Where the screen saves one. */
  private get savedUsage(): number | undefined {
    const { profile, state } = this.page
    return state.item && profile.save.columns.includes('byyl') ? savedUsage(state.item) : undefined
  }

  /** The customer on screen was read, and that took a photo. */
  get needsPhoto(): boolean {
    const { profile, state } = this.page
    const { item } = state
    if (!item || !flag(item.finished)) return false
    const saved = { reading: typedNumber(text(item.thisTO)), usage: savedUsage(item) }
    return demandsPhoto(profile.checks, { ...this.entered(item), ...saved })
  }

  /** What the checks go by, but for the photos on the phone. */
  entered(row: TaskRow): Omit<Facts, 'photos'> {
    const { state, profile, services, isOpened } = this.page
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
    const { profile, services } = this.page
    const { supplement } = profile.entry
    return supplement === 'always' || (Boolean(supplement) && services.setting('isShowMakeMeter'))
  }

  /** What was typed there before the field was switched off counts no more. */
  get supplement(): number {
    return this.takesSupplement ? Math.trunc(number(this.page.state.waterSupplement)) : 0
  }

  private calculate(): void {
    const { state, profile } = this.page
    const { item } = state
    if (!item) return
    if (this.typesUsage) {
      const reading = readingOf(profile.usage, state.usedWater, item, this.supplement)
      state.thisTO = reading === undefined ? '' : String(reading)
      return this.judge(item)
    }
    const usage = usageOf(profile.usage, typedNumber(state.thisTO), item, this.supplement)
    state.usedWater = (this.locked ? this.savedUsage : undefined) ?? usage
    this.judge(item)
    // A reading that was sent keeps the fee that the server named.
    if (profile.liveFee && !flag(item.isupload)) void this.fee.show(item)
  }

  private judge(row: TaskRow): void {
    const { state, profile } = this.page
    const facts = { ...this.entered(row), photos: [] }
    const { usage } = facts
    state.verdict =
      usage === undefined
        ? verdictOn(savedUsage(row), row)
        : verdictOn(usage, row, usageInDoubt(profile.checks, facts))
  }
}
