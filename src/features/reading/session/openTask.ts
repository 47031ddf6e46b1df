import { reactive } from 'vue'
import { taskKey } from '@/common/tasks'
import type { MemoStart } from '../profile'
import { readable, type TaskRow } from '../row'
import { EntryFields } from './entryFields'
import type { Kit } from './kit'
import { emptyTask, type TaskState } from './readingState'

/** In so many milliseconds a reader doesn't get from one meter to another. */
const LONGEST_STANDING = 10_000
/** Wet fingers tap more than once within it. */
const ONE_TAP = 1000

/**
 * All that is known of a task that was on screen, as long as the page is open. Whoever asks a server, the camera or the
 * reader holds on to this object and writes the answer here: so it reaches its own customer, whoever is on screen by then.
 */
export class OpenTask {
  readonly state: TaskState
  readonly entry: EntryFields
  /** What a question has left on the reading. */
  mark = 0
  /** A save has left it on screen: whoever forgets to go on types the next customer's figure here, and is asked once. */
  asksWhose = false
  private timesBegun = 0
  private cameAt = 0
  private lastSave = { at: -Infinity, ledOn: false, entered: '' }

  constructor(
    private readonly kit: Kit,
    row: TaskRow,
    isOpened: boolean,
  ) {
    this.state = reactive(emptyTask(readable(row, kit.codes), isOpened))
    this.entry = new EntryFields(kit, this.state)
  }

  /** It comes on screen, maybe again. */
  come(row: TaskRow, memo: MemoStart): void {
    if (!this.state.isOnScreen) {
      this.cameAt = performance.now()
      this.asksWhose = false
    }
    this.state.isOnScreen = true
    this.state.isGiven = true
    this.begin(row, memo)
  }

  /** Shows it as stored, or as the reader has left it. */
  begin(row: TaskRow, memo: MemoStart): void {
    this.timesBegun++
    this.mark = 0
    this.entry.begin(row, memo)
  }

  /** The page was opened for it, and the reader has neither gone on nor saved since. */
  get isAsOpened(): boolean {
    return this.state.isOpened && this.timesBegun === 1
  }

  /** The row is this task's, whatever rows a download has given it. */
  is(row: TaskRow): boolean {
    const { table } = this.kit
    return taskKey(table, row) === taskKey(table, this.state.item)
  }

  /** How many milliseconds old a position may be to be that of this customer. */
  get fixAge(): number {
    return Math.min(LONGEST_STANDING, performance.now() - this.cameAt)
  }

  /** A save has led on to this task, or has left it on screen. */
  noteSave({ ledOn }: { ledOn: boolean }): void {
    // What was typed over the reading meanwhile is new.
    const entered = this.entry.isCorrected(this.state.item) ? '' : this.entry.snapshot
    this.lastSave = { at: performance.now(), ledOn, entered }
    this.asksWhose = !ledOn
  }

  /** As long as nothing new is entered, the next taps belong to the save. */
  get isJustSaved(): boolean {
    const { at, entered } = this.lastSave
    return performance.now() - at < ONE_TAP && this.entry.snapshot === entered
  }

  /** A save has just led on to it, and nothing was entered since. */
  get hasJustCome(): boolean {
    return this.lastSave.ledOn && this.isJustSaved
  }
}
