import { events } from '@/platform/events'
import { navigation } from '@/platform/navigation'

/** Those below may show the bill as it was. */
export const leaveBill = () => {
  events.emit('refreshData')
  return navigation.back()
}

/** A bill below that is open closes itself. */
export const leaveForm = (pages = 1) => {
  events.emit('backh5')
  return navigation.back(pages)
}
