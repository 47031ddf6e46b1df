import { text } from '@/common/stored'
import type { ReadingProfile } from '../profile'
import type { ReadingQuery, TaskRow } from '../row'
import {
  nextStop,
  passes,
  type Direction,
  type Stop,
  type StopFilter,
  type WalkOrder,
} from '../rules/walk'
import type { ReadingServices } from '../phone/services'
import { readRow, readStops } from '../phone/storedRows'

/**
 * The customers of one meter book, in memory: the next one is found without searching the table, so that a
 * book of thousands is walked as quickly as a small one.
 */
export class OpenBook {
  private stops?: Promise<Stop[]>
  private sheetNo: TaskRow['sheetNo']

  constructor(
    private readonly profile: ReadingProfile,
    private readonly query: ReadingQuery,
    private readonly services: Pick<ReadingServices, 'walksAll'>,
  ) {}

  load(sheetNo: TaskRow['sheetNo']): Promise<Stop[]> {
    this.sheetNo = sheetNo
    this.stops = readStops(this.table, text(sheetNo))
    // A failed read is told to the one who walks, who then reads again.
    this.stops.catch(() => (this.stops = undefined))
    return this.stops
  }

  /** The customer to whom an arrow leads. */
  neighbour(from: TaskRow, direction: Direction): Promise<TaskRow | undefined> {
    const { stopsAt, allSwitch } = this.profile.walk
    const ofTab = stopsAt[text(this.query.tabtext)] ?? stopsAt.other
    const stops = allSwitch && this.services.walksAll() ? 'all' : ofTab
    const filter = typeof stops === 'string' ? stops : stops[direction]
    return this.next(from, direction, filter, this.order)
  }

  /** The customer who follows a saved one. */
  nextUnread(saved: TaskRow): Promise<TaskRow | undefined> {
    return this.next(saved, 'forward', 'unread', this.order)
  }

  /** Keeps the list in line with a row that was just written. */
  async note(row: Stop): Promise<void> {
    const stops = await this.stops?.catch(() => undefined)
    const stop = stops?.find(({ rowid }) => rowid === row.rowid)
    if (stop) Object.assign(stop, { finished: row.finished, isupload: row.isupload })
  }

  private get table() {
    return this.profile.upload.table
  }

  private get order(): WalkOrder {
    const { order } = this.profile.walk
    return typeof order === 'function' ? order(this.query) : order
  }

  /** Nothing at the end of the book. */
  private async next(
    from: TaskRow,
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
    const known = from.sheetNo === this.sheetNo && (await this.stops)
    return (known && (await find(known))) || find(await this.load(from.sheetNo))
  }
}
