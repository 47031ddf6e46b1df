import { computed, shallowRef } from 'vue'
import { complain } from '@/common/problemText'
import { withLoading } from '@/platform/dialogs'
import { onPageShow } from '@/platform/navigation'
import type { BillEntry, BillMenu, Lookup } from './billMenu'

/** After so many ms the menu tells what it is still looking for. */
const PATIENCE = 1000

/** The menu of an open bill: what is sure stands there at once, and each answer adds its own. */
export function useBillMenu() {
  const parts = shallowRef<BillMenu>([])
  const found = shallowRef<ReadonlyMap<object, BillEntry[]>>(new Map())
  const tell = (lookup: Lookup, entries: BillEntry[]) =>
    (found.value = new Map(found.value).set(lookup, entries))

  async function ask(lookup: Lookup): Promise<void> {
    const { about, probable = [] } = lookup
    const waiting = { text: `正在查询${about}`, run() {} }
    const slow = setTimeout(() => tell(lookup, [...probable, waiting]), PATIENCE)
    try {
      tell(lookup, await lookup.find())
    } catch (error) {
      const again = () => void withLoading('loading...', () => ask(lookup)).catch(complain)
      tell(lookup, [...probable, { text: `重新查询${about}`, run: again }])
      throw error
    } finally {
      clearTimeout(slow)
    }
  }

  function askAll(wanted: (lookup: Lookup) => boolean): void {
    for (const part of parts.value)
      if ('find' in part && wanted(part)) ask(part).catch(console.debug)
  }

  onPageShow(() => askAll(({ changes }) => !!changes))
  return {
    entries: computed(() =>
      parts.value.flatMap((part) =>
        'find' in part ? (found.value.get(part) ?? part.probable ?? []) : part,
      ),
    ),
    begin(menu: BillMenu) {
      parts.value = menu
      askAll(() => true)
    },
  }
}
