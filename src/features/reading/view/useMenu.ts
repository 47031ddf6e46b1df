import { computed } from 'vue'
import type { SideMenuEntry as ShownEntry } from '@/components/SideMenu.vue'
import { commonActions, type ReadingActions } from '../actions/readingActions'
import type { ActionName } from '../parts/readingMenu'
import type { ReadingSession } from '../session'

/** The side menu, as the profile lists it for the customer on screen. `isOn` tells how a switch in it stands. */
export function useMenu(
  session: ReadingSession,
  actions: ReadingActions = commonActions,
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
