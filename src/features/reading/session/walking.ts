import { flag, text } from '@/common/stored'
import { writeColumns } from '../phone/storedRows'
import type { Direction } from '../rules/walk'
import type { OpenBook } from './openBook'
import type { OpenPage } from './openPage'
import type { OpenTask } from './openTask'
import type { Saving } from './saving'

/** The keys that save and walk on: the reader leaves each customer in order, and no tap passes over anybody. */
export class Walking {
  private isSaving = false
  /** The arrow that was tapped meanwhile, and at whom. */
  private tapped?: { direction: Direction; at?: OpenTask }
  /** The customer to whom an arrow led that saved a reading. */
  private ledTo?: OpenTask

  constructor(
    private readonly page: OpenPage,
    private readonly book: OpenBook,
    private readonly saving: Saving,
  ) {}

  /** The save key. An arrow that is tapped meanwhile leads on then, unless the save itself has done so. */
  async saveCopyMeter(): Promise<void> {
    const { page, saving } = this
    let isSaved = false
    await page.alone(async () => {
      if (!page.task) return
      this.tapped = undefined
      this.isSaving = true
      isSaved = await saving.save(page.task).finally(() => (this.isSaving = false))
    })
    const { tapped } = this
    if (!isSaved || !tapped || tapped.at !== page.task) return
    await saving.noticeClosed
    await this.turn(tapped.direction)
  }

  goLeft(): Promise<void> {
    return this.arrow('back')
  }

  goRight(): Promise<void> {
    return this.arrow('forward')
  }

  /** On some screens it saves a typed reading instead of leaving it behind. */
  private arrow(direction: Direction): Promise<void> {
    const { profile, task } = this.page
    const saves = profile.walk.savesTyped && task?.entry.justTyped && !this.isSaving
    return saves ? this.saveByArrow() : this.turn(direction)
  }

  /** An arrow that is tapped while a reading is saved waits for that; of two impatient taps the second counts. */
  private async turn(direction: Direction): Promise<void> {
    const { task, opening } = this.page
    if (opening) await opening
    if (!this.isSaving) await this.page.alone(() => this.walk(direction))
    else if (!task?.hasJustCome) this.tapped = { direction, at: task }
  }

  private async saveByArrow(): Promise<void> {
    await this.saveCopyMeter()
    this.ledTo = this.page.task
  }

  /** A swipe over the record that took this many milliseconds. */
  async swipe(direction: Direction, ms: number): Promise<void> {
    const { profile, services, task } = this.page
    const { swipe } = profile.walk
    if (!swipe || ms <= (swipe.longerThan ?? 0) || ms >= (swipe.shorterThan ?? Infinity)) return
    if (swipe.savesTyped && task?.entry.justTyped) return this.saveByArrow()
    if (swipe.setting && !services.setting(swipe.setting)) return
    await this.arrow(direction)
  }

  private async walk(direction: Direction): Promise<void> {
    const { profile, task, services } = this.page
    // The second of two quick taps on an arrow that saved would pass over the customer who came.
    if (!task || (task === this.ledTo && task.hasJustCome)) return
    await this.storeMemo(task)
    const back = direction === 'back'
    const next = await this.book.neighbour(task.state.item, direction)
    const { screen } = services
    if (!next) {
      return screen.toast({ text: back ? '该表册已没有上一户！' : '该表册已抄表结束！' })
    }
    if (profile.walk.says) screen.toast({ text: back ? '上一户' : '下一户' })
    await this.page.bringUp(next, profile.memo.walkedTo)
  }

  private async storeMemo({ state, entry }: OpenTask): Promise<void> {
    const { profile, table } = this.page
    const { storedOnLeaving, afterReading, cleanStored } = profile.memo
    const { item, memoInfo } = state
    const memo = cleanStored?.(memoInfo) ?? memoInfo
    // What is added to a saved reading belongs to it: nobody would save that one again.
    const isAdded = flag(item.finished) && entry.hasNewMemo
    if (!(storedOnLeaving || isAdded) || memo === text(item.memoInfo)) return
    if (afterReading && !memo) return
    if (await writeColumns(table, item, { memoInfo: memo }, { onlyUnsent: true }))
      entry.memoIsKept(memoInfo)
  }

  /** The page is covered or left: a saved reading takes its memo along. */
  async leave(): Promise<void> {
    const { task } = this.page
    if (task && flag(task.state.item.finished)) await this.storeMemo(task)
  }
}
