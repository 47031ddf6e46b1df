import { reactive } from 'vue'
import { addressAt } from '@/api/geocoder'
import { CHECK_POSITION } from '@/common/position'
import { toast } from '@/platform/dialogs'
import { getLocation, type Fix } from '@/platform/location'
import { isAtSite, signSite } from './signSite'

export const noPosition = () => toast(CHECK_POSITION, { duration: 3000 })

/** Where the user is, and whether that is the site. */
export function usePlace() {
  const place = reactive({
    /** GCJ-02 */
    fix: undefined as Fix | undefined,
    locating: false,
    inside: false,
    address: '我的位置',
    /** The short address outside the site. */
    recommend: '',
  })

  async function locate() {
    place.locating = true
    const fix = await getLocation({ type: 'gcj02' }).catch(noPosition)
    if (fix) await arrive(fix)
    place.locating = false
  }

  async function arrive(fix: Fix) {
    const inside = isAtSite(fix)
    Object.assign(place, { fix, inside })
    if (inside) Object.assign(place, { address: signSite.name, recommend: '' })
    else await nameAddress(fix)
  }

  async function nameAddress(fix: Fix) {
    try {
      const { address, recommend } = await addressAt(fix)
      Object.assign(place, { address: address + recommend, recommend })
    } catch (error) {
      toast((error as Error).message, { icon: 'fail' })
    }
  }

  /** The user has shown on the map where he is. */
  function pick(address: string) {
    place.address = address
    if (place.fix) place.inside = isAtSite(place.fix, true)
  }

  return { place, locate, pick }
}
