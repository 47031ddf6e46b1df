import { unifyPlatApi, type MenuEntry, type Workorder } from '@/api/unifyPlatApi'
import { useReply } from '../useReply'
import { trustAddress } from './trustedAddresses'

const trustEntries = (entries: MenuEntry[]) =>
  entries.forEach(({ menuUrl }) => trustAddress(menuUrl))

/** The entries that the user needs most. */
export const useEnterMenu = () =>
  useReply(() => unifyPlatApi.getEnterMenu(), [], { arrived: trustEntries })

/** All menus, in groups. */
export const useMenuList = () =>
  useReply(() => unifyPlatApi.getMenuList(), [], {
    arrived: (groups) => groups.forEach(({ menus }) => trustEntries(menus)),
  })

/** The work-order counters of the web apps beside the app. */
export const useWorkorders = () =>
  useReply<Workorder[]>(() => unifyPlatApi.getWorkorder(), [], {
    anyCode: true,
    arrived: (orders) => orders.forEach(({ todoUrl }) => trustAddress(todoUrl ?? '')),
  })
