import {
  unifyPlatApi,
  type MenuEntry,
  type MenuGroup,
  type PlatformReply,
  type Workorder,
} from '@/api/unifyPlatApi'
import { text } from '@/common/stored'
import { loginRoad, thisArea } from '@/config/thisArea'
import { storage } from '@/platform/storage'
import { isTaken } from '@/store/user'
import { useReply } from '../useReply'
import { entriesOf, forgetRights, shownGroups, storeRights, shownEntries } from './menuRights'
import { ownMenus } from './ownMenus'
import { trustAddress } from './trustedAddresses'

// The menus stay on the phone: a reader who starts the app without a network still finds his pages.
const ENTRIES = 'lastMenuEntries'
const GROUPS = 'lastMenuGroups'
const WORKORDERS = 'lastWorkorders'

/** At a logout: the next user gets only his own. */
export function forgetMenus(): void {
  forgetRights()
  storage.remove(ENTRIES)
  storage.remove(GROUPS)
  storage.remove(WORKORDERS)
}

const trustEntries = (entries: MenuEntry[]) =>
  entries.forEach(({ menuUrl }) => trustAddress(menuUrl))

/** Where the business server alone signs users in, no platform has menus for them. */
const isOnItsOwn = () => loginRoad() === 'classic'
const ownAnswer = <T>(pick: (groups: MenuGroup[]) => T): PlatformReply<T> => ({
  code: 200,
  data: pick(isTaken() ? ownMenus((name) => !!thisArea[name]) : []),
})

const firstOf = (groups: MenuGroup[]) => groups.flatMap(entriesOf).slice(0, 12)

/** The entries that the user needs most. */
export const useEnterMenu = () =>
  useReply(async () => (isOnItsOwn() ? ownAnswer(firstOf) : unifyPlatApi.getEnterMenu()), [], {
    keptAs: ENTRIES,
    arrived: trustEntries,
    shown: shownEntries,
  })

/** All menus, in groups. */
export const useMenuList = () =>
  useReply(async () => (isOnItsOwn() ? ownAnswer((all) => all) : unifyPlatApi.getMenuList()), [], {
    keptAs: GROUPS,
    arrived(groups) {
      trustEntries(groups.flatMap(entriesOf))
      storeRights(groups)
    },
    shown: shownGroups,
  })

/** Whether the menus that the phone has for the user lead to this page. */
export const leadTo = (page: string): boolean =>
  (storage.get<MenuGroup[]>(GROUPS) ?? [])
    .flatMap(entriesOf)
    .some(({ menuUrl }) => text(menuUrl).split('?')[0] === page)

/** The work-order counters of the web apps beside the app. */
export const useWorkorders = () =>
  useReply<Workorder[]>(() => unifyPlatApi.getWorkorder(), [], {
    anyCode: true,
    everyShow: true,
    keptAs: WORKORDERS,
    arrived: (orders) => orders.forEach(({ todoUrl }) => trustAddress(todoUrl ?? '')),
  })
