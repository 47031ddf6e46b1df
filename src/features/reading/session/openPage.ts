import type { ReadingProfile } from '../profile'
import type { ReadingTable } from '../row'
import type { ReadingServices } from '../phone/services'
import type { ReadingState } from './readingState'

/** An open reading page, as the parts of its session see it. */
export interface OpenPage {
  readonly profile: ReadingProfile
  readonly services: ReadingServices
  readonly table: ReadingTable
  readonly state: ReadingState
  /** How many milliseconds old a position may be to be that of the customer on screen. */
  readonly fixAge: number
}
