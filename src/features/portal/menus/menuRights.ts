import type { MenuEntry, MenuGroup } from '@/api/unifyPlatApi'
import { text } from '@/common/stored'
import { storage } from '@/platform/storage'

const KEY = 'btnList'

/** A menu entry with such a word instead of a page is a right: something the user may do on the customer's page. */
const words = ['forBusiness', 'searchMeter']

const wordOf = ({ menuUrl }: MenuEntry) => text(menuUrl).split('?')[0]
const isRight = (entry: MenuEntry) => words.includes(wordOf(entry))

/** Without the rights, and without entries that have no name. */
export const shownEntries = (entries: MenuEntry[]) =>
  entries.filter((entry) => text(entry.menuName) && !isRight(entry))

/** A server may send an empty group without its list. */
export const entriesOf = ({ menus }: Partial<MenuGroup>): MenuEntry[] => menus ?? []

/** The groups as they are shown: an empty one only if it came so, and has a name. */
export const shownGroups = (groups: MenuGroup[]): MenuGroup[] =>
  groups
    .map((group) => ({ ...group, menus: shownEntries(entriesOf(group)) }))
    .filter(({ name, menus }, at) => menus.length || (text(name) && !entriesOf(groups[at]).length))

export function storeRights(groups: MenuGroup[]): void {
  const rights = groups.flatMap(entriesOf).filter(isRight)
  const buttons = rights.map((entry) => ({ fname: entry.menuName, url: wordOf(entry) }))
  storage.set(KEY, JSON.stringify(buttons))
}

/** At a logout: the next user gets only his own. */
export const forgetRights = () => storage.remove(KEY)
