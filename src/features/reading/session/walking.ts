import { flag, text } from '@/common/stored'
import { writeColumns } from '../phone/storedRows'
import type { TaskRow } from '../row'
import type { Direction } from '../rules/walk'
import type { EntryFields } from './entryFields'
import type { OpenBook } from './openBook'
import type { OpenPage } from './openPage'

/** The reader goes back and forward through the book, and leaves each customer in order. */
export class Walking {
  /** A reading is being saved, and where the reader wants to go then. */
  private saving?: { then?: { direction: Direction; from?: number } }
  /** The customer to whom an arrow led that saved a reading. */
  private ledTo?: number

  constructor(
    private readonly page: OpenPage,
    private readonly entry: EntryFields,
    private readonly book: OpenBook,
  ) {}

  goLeft(): Promise<void> {
    return this.turn('back')
  }

  goRight(): Promise<void> {
    return this.turn('forward')
  }

  /** An arrow that is tapped while a reading is saved waits for that; of two impatient taps the second counts. */
  async turn(direction: Direction): Promise<void> {
    const { state, hasJustLedOn } = this.page
    if (!this.saving) await this.page.alone(() => this.walk(direction))
    else if (!hasJustLedOn) this.saving.then = { direction, from: state.item?.rowid }
  }

  /**
   * Holds the arrows while a reading is saved. Gives where the reader wants to go then, unless the save itself has led
   * on from the customer at whom he tapped.
   */
  async waitFor(save: () => Promise<void>): Promise<Direction | undefined> {
    const saving: typeof this.saving = {}
    this.saving = saving
    await save().finally(() => (this.saving = undefined))
    const { then } = saving
    return then?.from === this.page.state.item?.rowid ? then?.direction : undefined
  }

  /** The arrow keys, where a typed reading is saved instead of left behind. */
  left(): Promise<void> {
    return this.savesTyped ? this.save() : this.goLeft()
  }

  right(): Promise<void> {
    return this.savesTyped ? this.save() : this.goRight()
  }

  private async save(): Promise<void> {
    await this.page.saveCopyMeter()
    this.ledTo = this.page.state.item?.rowid
  }

  /** A swipe over the record that took this many milliseconds. */
  async swipe(direction: Direction, ms: number): Promise<void> {
    const { profile, services } = this.page
    const { swipe } = profile.walk
    if (!swipe || ms <= (swipe.longerThan ?? 0) || ms >= (swipe.shorterThan ?? Infinity)) return
    if (swipe.savesTyped && this.entry.justTyped) return this.save()
    if (swipe.setting && !services.setting(swipe.setting)) return
    await (direction === 'back' ? this.left() : this.right())
  }

  private get savesTyped(): boolean {
    return Boolean(this.page.profile.walk.savesTyped && this.entry.justTyped && !this.saving)
  }

  private async walk(direction: Direction): Promise<void> {
    const { profile, state, services } = this.page
    const { item } = state
    // The second of two quick taps on an arrow that saved would pass over the customer who came.
    if (!item || (item.rowid === this.ledTo && this.page.hasJustLedOn)) return
    await this.keepNotes(item)
    const back = direction === 'back'
    const next = await this.book.neighbour(item, direction)
    const { screen } = services
    if (!next) {
      return screen.toast({ text: back ? '该表册已没有上一户！' : '该表册已抄表结束！' })
    }
    if (profile.walk.says) screen.toast({ text: back ? '上一户' : '下一户' })
    await this.page.bringUp(next, profile.memo.walkedTo)
  }

  private async keepNotes(item: TaskRow): Promise<void> {
    const { profile, state, table } = this.page
    const { storedOnLeaving, afterReading, cleanStored } = profile.memo
    const { memoInfo } = state
    const memo = cleanStored?.(memoInfo) ?? memoInfo
    // What is added to a saved reading belongs to it: nobody would save that one again.
    const isAdded = flag(item.finished) && this.entry.hasNewMemo
    if (!(storedOnLeaving || isAdded) || memo === text(item.memoInfo)) return
    if (afterReading && !memo) return
    if (await writeColumns(table, item, { memoInfo: memo }, { onlyUnsent: true }))
      this.entry.memoIsKept(item, memoInfo)
  }

  /** The page is covered or left: a saved reading takes its remark along. */
  async leave(): Promise<void> {
    const { item } = this.page.state
    if (flag(item?.finished)) await this.keepNotes(item!)
  }
}
