import { ref, shallowRef } from 'vue'
import { toBd09 } from '@/common/position'
import { checkOpenGPSServiceByAndroid } from '@/common/util'
import { withLoading } from '@/platform/dialogs'
import { getLocation, type Fix } from '@/platform/location'
import { onPageShow } from '@/platform/navigation'
import { nearbyMeters, searchNearby, type NearbyRow } from './nearby'

const ACCOUNT = '户\u2003\u2003号：'
const ADDRESS = '地\u2003\u2003址：'
const REACH = '距\u2003\u2003离：'

export const nearbyConditions = [
  { label: ACCOUNT, numeric: true },
  { label: ADDRESS },
  { label: REACH, placeholder: '请输入距附近的范围', numeric: true },
]

export function useNearby() {
  const index = ref(0)
  const lists = shallowRef<(NearbyRow[] | undefined)[]>([undefined, undefined])
  const typed = ref<Record<string, string>>({ [REACH]: '100' })
  let here: Fix | undefined
  const latest = [0, 0]

  async function show(tab: number, rows: (here: Fix) => Promise<NearbyRow[]>) {
    const turn = ++latest[tab]
    const found = here ? await rows(here) : []
    if (turn === latest[tab]) lists.value = lists.value.with(tab, found)
  }

  const load = (tab = index.value) =>
    show(tab, (point) => nearbyMeters(tab, point, typed.value[REACH]))

  /** One fix a visit; without one the next show tries again. */
  onPageShow(async () => {
    if (here) return
    if (!checkOpenGPSServiceByAndroid()) {
      const locate = () => getLocation({ type: 'gcj02', altitude: true }).catch(() => undefined)
      const fix = await withLoading('请稍等...', locate)
      here = fix && toBd09(fix)
    }
    await Promise.all([load(0), load(1)])
  })

  return {
    index,
    lists,
    typed,
    load,
    search() {
      const { [ACCOUNT]: clientId = '', [ADDRESS]: address = '', [REACH]: reach } = typed.value
      void show(index.value, (point) =>
        searchNearby(index.value, point, { clientId, address, reach }),
      )
      return true
    },
  }
}
