import { codeOf } from '@/common/coded'
import { spellOut } from '@/common/dictionary'
import { flag, number, text } from '@/common/stored'
import type { MemoStart } from '../profile'
import { isSent, readable, savedUsage, type TaskRow } from '../row'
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

  constructor(
    private readonly page: OpenPage,
    private readonly fee: ReadingFee,
  ) {}

  /** Fills the fields for a customer who comes on screen: as stored, or as he was left. */
  begin(row: TaskRow, memo: MemoStart): void {
    const { profile, state, table } = this.page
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
    const waiting = unsaved(table, row)
    if (isSent(row)) waiting.forget()
    const typed = waiting.entry()
    Object.assign(state, this.cameWith, typed, {
      item: readable(row, state.codes),
      cameBack: Boolean(typed?.thisTO),
    })
    this.calculate()
  }

  /** The customer's row has changed. What is typed stays. */
  renew(row: TaskRow): void {
    const { state } = this.page
    const typedBefore = this.typesUsage
    state.item = readable(row, state.codes)
    // Nobody can read this dial, it turns out: the usage is no longer that of a reading.
    if (this.typesUsage && !typedBefore) state.usedWater = undefined
    this.calculate()
  }

  /** What was read stands as it is. */
  get locked(): boolean {
    const { profile, state } = this.page
    const { finished, isupload } = state.item ?? {}
    return flag(finished) && (flag(isupload) || !profile.entry.correctable)
  }

  /** Takes the reading as typed and works out the usage. */
  checkNumber(typed: string): void {
    const { profile, state } = this.page
    const { clean, maxLength } = profile.entry
    if (!state.item || this.locked) return
    state.thisTO = clean(typed, state.item).slice(0, maxLength)
    state.cameBack = false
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
    const { state, table } = this.page
    if (state.item) unsaved(table, state.item).keep(state, this.cameWith)
  }

  /** The usage of the customer on screen is typed instead of the reading. */
  get typesUsage(): boolean {
    const { profile, state } = this.page
    return Boolean(state.item && profile.entry.typedUsage?.(state.item))
  }

  /** Explains a usage that the previous reading alone doesn't. */
  get figures(): string {
    const { profile, state } = this.page
    const { item, thisTO } = state
    if (!item || this.typesUsage) return ''
    return figuresOf(profile.usage, typedNumber(thisTO), item, this.supplement)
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
    state.usedWater = usageOf(profile.usage, typedNumber(state.thisTO), item, this.supplement)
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
