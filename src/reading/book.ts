import type { ReadingTable, TaskRow } from './row'
import {
  nextStop,
  passes,
  type Direction,
  type Stop,
  type StopFilter,
  type WalkOrder,
} from './rules/walk'
import { readRow, readStops } from './store'

/**
 * The customers of one meter book, in memory: the next one is found without searching the table, so that a
 * book of thousands is walked as quickly as a small one.
 */
export class Book {
  private stops?: Promise<Stop[]>

  constructor(
    private readonly table: ReadingTable,
    private readonly sheetNo: string,
  ) {}

  load(): Promise<Stop[]> {
    this.stops = readStops(this.table, this.sheetNo)
    // A failed read is told to the one who walks, who then reads again.
    this.stops.catch(() => (this.stops = undefined))
    return this.stops
  }

  /** The row of the next customer; nothing at the end of the book. */
  async next(
    from: Stop,
    direction: Direction,
    filter: StopFilter,
    order: WalkOrder,
  ): Promise<TaskRow | undefined> {
    const find = async (stops: Stop[]) => {
      const stop = nextStop(stops, from, direction, filter, order)
      const row = stop && (await readRow(this.table, stop))
      return row && passes(filter, row) ? row : undefined
    }
    // Other pages change rows too: before the book counts as finished it is read once more.
    return (this.stops && (await find(await this.stops))) ?? find(await this.load())
  }

  /** Keeps the list in line with a row that was just written. */
  async note(row: Stop): Promise<void> {
    const stops = await this.stops?.catch(() => undefined)
    const stop = stops?.find(({ rowid }) => rowid === row.rowid)
    if (stop) Object.assign(stop, { finished: row.finished, isupload: row.isupload })
  }
}
