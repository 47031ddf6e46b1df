import type { ReadingServices } from '../phone/services'
import type { ReadingProfile } from '../profile'
import type { CodeBook, ReadingTable } from '../row'
import type { ReadingFee } from './readingFee'

/** What a reader has with him at every customer: the rules of his screen, his phone, the utility's codes and prices. */
export interface Kit {
  readonly profile: ReadingProfile
  readonly services: ReadingServices
  readonly table: ReadingTable
  readonly codes: CodeBook
  readonly fee: ReadingFee
}
