import { events } from '@/platform/events'
import { navigation } from '@/platform/navigation'

/** Goes back a page, and lets the pages below load anew: they may still show the bill as it was. */
export const leaveBill = () => {
  events.emit('refreshData')
  return navigation.back()
}

/** Goes back from a bill's form. The page of the bill, which lies below it, closes itself, too. */
export const leaveForm = (pages = 1) => {
  events.emit('backh5')
  return navigation.back(pages)
}
