import type { Edition } from './editions'
import { thisArea } from './thisArea'

/** What utilities have otherwise than the usual settings. */
export type Differences<Settings> = Readonly<Partial<Record<Edition, Partial<Settings>>>>

/**
 * What a feature does for this build's utility: the usual settings with those that the utility has otherwise.
 * Each feature keeps its own differences beside its code.
 */
export const forEdition = <Settings extends object>(
  usual: Settings,
  differences: Differences<Settings>,
  edition: Edition = thisArea.name,
): Settings => ({ ...usual, ...differences[edition] })
