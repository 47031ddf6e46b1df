/*
 * Holds the state of a page with two tabs of meters around the phone. load sees to the position,
 * then show measures a tab and stores its rows together with the search that gave them; searching,
 * clearing and returning to the page all end in show. Typed texts are kept by label, and the reach
 * among them survives clearing.
 */
import { computed, ref, shallowRef } from 'vue'
import { checkOpenGPSServiceByAndroid } from '@/common/util'
import { waitForPoint } from '@/common/waitForPoint'
import type { Fix } from '@/platform/location'
import { onPageShow } from '@/platform/navigation'
import { nearbyMeters, searchNearby, type NearbyRow, type NearbySearch } from './nearby'

const ACCOUNT = '户\u2003\u2003号：'
const ADDRESS = '地\u2003\u2003址：'
const REACH = '距\u2003\u2003离：'

export const nearbyConditions = [
  { label: ACCOUNT, numeric: true },
  { label: ADDRESS },
  { label: REACH, placeholder: '请输入距附近的范围', numeric: true },
]

interface Tab {
  /** Undefined until they were measured. */
  rows?: NearbyRow[]
  /**
   * Kept so that the same search can be repeated when the page is shown again.
   */
  search?: NearbySearch
}

/** The meters around the phone: those still to be read, and those that were. */
export function useNearby() {
  const index = ref(0)
  // Only a new array is noticed by the page, so a tab is replaced with a copy and not changed in
  // place.
  const tabs = shallowRef<Tab[]>([{}, {}])
  const typed = ref<Record<string, string>>({ [REACH]: '100' })
  /** One fix serves the whole visit. */
  const here = shallowRef<Fix>()
  const latest = [0, 0]

  async function locate() {
    if (here.value || checkOpenGPSServiceByAndroid()) return
    here.value = await waitForPoint()
  }

  function measure(at: number, point: Fix, search?: NearbySearch): Promise<NearbyRow[]> {
    return search ? searchNearby(at, point, search) : nearbyMeters(at, point, typed.value[REACH])
  }

  async function show(at: number, search?: NearbySearch) {
    // Loads of a tab may overlap, and the last one begun wins: if turn 1 ends after turn 2 has
    // begun, its rows are dropped.
    const turn = ++latest[at]
    const rows = here.value ? await measure(at, here.value, search) : []
    if (turn === latest[at]) tabs.value = tabs.value.with(at, { rows, search })
  }

  async function load(at = index.value, search?: NearbySearch) {
    await locate()
    await show(at, search)
  }

  // A customer who was read meanwhile belongs to the other tab.
  onPageShow(async () => {
    await locate()
    await Promise.all(tabs.value.map(({ search }, at) => show(at, search)))
  })

  return {
    index,
    tabs,
    typed,
    searched: computed(() => {
      const { clientId, address } = tabs.value[index.value].search ?? {}
      return clientId || address
    }),
    emptyText: computed(() => (here.value ? '暂无数据！' : '定位失败，请重试')),
    load: (at?: number) => load(at),

    search() {
      const { [ACCOUNT]: clientId = '', [ADDRESS]: address = '', [REACH]: reach } = typed.value
      void load(index.value, { clientId, address, reach })
      return true
    },
    clearSearch() {
      typed.value = { [REACH]: typed.value[REACH] }
      void load()
    },
  }
}
