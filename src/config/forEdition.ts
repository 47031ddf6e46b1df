import { thisArea } from './thisArea'

/**
 * What a feature does for this build's utility: the usual settings with those that the utility has otherwise.
 * Each feature keeps its own differences beside its code.
 */
export const forEdition = <Settings extends object>(
  usual: Settings,
  differences: Readonly<Record<string, Partial<Settings>>>,
  edition: string = thisArea.name,
): Settings => ({ ...usual, ...differences[edition] })
