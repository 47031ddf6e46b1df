import { computed } from 'vue'
import type { MenuEntry as ShownEntry } from '@/components/SideMenu.vue'
import { downloadDate } from '../customer'
import type { ActionName, MenuAction } from '../menu'
import type { ReadingSession } from '../session'

type Action = (session: ReadingSession) => unknown
export type Actions = Partial<Record<ActionName, Action>>
/** A menu can offer these on every screen. */
export type EveryAction = Record<MenuAction, Action>

/** What a menu's entry does on every screen. */
export const commonActions = {
  downloadDate,
  printFun: (session) => session.printFun(),
  cancleCopyMeter: (session) => session.cancleCopyMeter(),
  cycleCheck({ services, state: { item } }) {
    const { clientId, copyId } = item ?? {}
    return services.screen.open('/pages/business/cycleMeter/cycleDetail', { clientId, copyId })
  },
} satisfies Actions

/** The side menu, as the profile lists it for the customer on screen. `isOn` tells how a switch in it stands. */
export function useMenu(
  session: ReadingSession,
  actions: Actions = commonActions,
  isOn: (does: ActionName) => boolean | undefined = () => false,
) {
  const { menu, bar = [], layout } = session.profile
  const fields = [layout.above, layout.below, layout.folded].flat(2)
  const dead = [...menu, ...bar, ...fields].find(({ does }) => does && !actions[does])
  if (dead) throw new Error(`Nothing on this screen does "${dead.does}"`)

  return computed<ShownEntry[]>(() => {
    const { item } = session.state
    if (!item) return []
    return session.profile.menu
      .filter(({ when }) => !when || when(item))
      .map(({ text, whileOn, does }) => ({
        text: (isOn(does) && whileOn) || text,
        danger: does === 'cancleCopyMeter',
        run: () => void actions[does]?.(session),
      }))
  })
}
