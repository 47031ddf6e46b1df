import type { ActionName, MenuAction } from '../parts/readingMenu'
import type { ReadingSession } from '../session'
import { downloadDate } from './changeCustomer'

type ReadingAction = (session: ReadingSession) => unknown
export type ReadingActions = Partial<Record<ActionName, ReadingAction>>
/** A menu can offer these on every screen. */
export type EveryAction = Record<MenuAction, ReadingAction>

/** What a menu's entry does on every screen. */
export const commonActions = {
  downloadDate,
  printFun: (session) => session.saved.printFun(),
  cancleCopyMeter: (session) => session.saved.cancleCopyMeter(),
  cycleCheck({ services, state: { item } }) {
    const { clientId, copyId } = item ?? {}
    return services.screen.open('/pages/business/cycleMeter/cycleDetail', { clientId, copyId })
  },
} satisfies ReadingActions
