import { onUnmounted, ref } from 'vue'
import { draftOf } from '@/common/drafts'
import { events } from '@/platform/events'
import { BOOKED, type SideSettings } from './sides'
import { STOCK_IN } from './stockIn'
import { STOCK_OUT } from './stockOut'

const drafts = { '1': Object.values(STOCK_IN), '0': [STOCK_OUT] }

/** Counts the bookings made from a form: what is booked must not stand in it any more. */
export function useBooked({ type }: Pick<SideSettings, 'type'>) {
  const bookings = ref(0)
  const stop = events.on(BOOKED, (booked) => {
    if (booked !== type) return
    for (const id of drafts[type]) draftOf(id).drop()
    bookings.value++
  })
  onUnmounted(stop)
  return bookings
}
