import { unifyPlatApi, type MenuEntry, type Workorder } from '@/api/unifyPlatApi'
import { storage } from '@/platform/storage'
import { useReply } from '../useReply'
import {
  entriesOf,
  forgetRights,
  groupsWithoutRights,
  storeRights,
  withoutRights,
} from './menuRights'
import { trustAddress } from './trustedAddresses'

// The menus stay on the phone: a reader who starts the app without a network still finds his pages.
const ENTRIES = 'lastMenuEntries'
const GROUPS = 'lastMenuGroups'

/** The next user gets only his own. */
export function forgetMenus(): void {
  forgetRights()
  storage.remove(ENTRIES)
  storage.remove(GROUPS)
}

const trustEntries = (entries: MenuEntry[]) =>
  entries.forEach(({ menuUrl }) => trustAddress(menuUrl))

/** The entries that the user needs most. */
export const useEnterMenu = () =>
  useReply(() => unifyPlatApi.getEnterMenu(), [], {
    keptAs: ENTRIES,
    arrived: trustEntries,
    shown: withoutRights,
  })

/** All menus, in groups. */
export const useMenuList = () =>
  useReply(() => unifyPlatApi.getMenuList(), [], {
    keptAs: GROUPS,
    arrived(groups) {
      trustEntries(groups.flatMap(entriesOf))
      storeRights(groups)
    },
    shown: groupsWithoutRights,
  })

/** The work-order counters of the web apps beside the app. */
export const useWorkorders = () =>
  useReply<Workorder[]>(() => unifyPlatApi.getWorkorder(), [], {
    anyCode: true,
    everyShow: true,
    arrived: (orders) => orders.forEach(({ todoUrl }) => trustAddress(todoUrl ?? '')),
  })
