import { getClient } from '@/api/customers'
import type { MeterTask } from '@/api/meterTasks'
import { METER_TASK } from '@/common/openedTasks'
import { text } from '@/common/stored'
import { NOTHING_FOUND } from '@/engines/lists'
import type { ReadOnlyField } from '@/engines/records'
import { isOk } from '@/http/mis'
import { toast } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { storage } from '@/platform/storage'

/** The task that was tapped last. */
export const openMeterTask = <Task extends MeterTask = MeterTask>() => storage.get<Task>(METER_TASK)

/** How a list opens a task that is tapped. */
export const taskPage = (workType: number, task: MeterTask) => ({
  page: '/pages/data/userInfo',
  query: { workType, clientId: text(task.clientId) },
  hands: { [METER_TASK]: task },
})

interface Work {
  /** Where the result is entered. */
  entry: string
  reason: string
  /** The work is kept on the phone, and its entry shows how the customer's meter stands. */
  offline: boolean
}

const change = { entry: '/pages/data/userInfoDetail', reason: '换表原因', offline: false }
const works: Record<string, Work> = {
  2: { ...change, entry: '/pages/data/dnetcopy/InfoDetail' },
  3: { ...change, entry: '/pages/business/offmeter/userInfoDetail', offline: true },
  4: { entry: '/pages/business/offmetersplit/userInfoDetail', reason: '拆表原因', offline: true },
}

const lines = (reason: string): ReadOnlyField<MeterTask>[] => [
  { label: '口径', shows: 'caliber', names: 'caliber' },
  { label: '表身号', shows: 'oldMeterNo', strong: true },
  { label: '表位号', shows: 'copymeterno' },
  { label: reason, shows: 'reason' },
  { label: '联系电话', shows: 'linktel', does: 'call' },
  { label: '手机号', shows: 'phone', does: 'call' },
  { label: '本期行至', shows: 'oldTo' },
]

/** What every task on a meter passes before its result is entered. */
export function useHub({ workType = '', clientId = '' }: { workType?: string; clientId?: string }) {
  const { entry, reason, offline } = Object.hasOwn(works, workType) ? works[workType] : change
  let meter = { thisCopyDate: '', thisTo: '' }

  getClient(clientId, { isSplit: 1 }, { unasked: true }).then(
    (reply) => {
      if (!isOk(reply)) return
      const customer = reply.data?.[0]
      if (!customer) return toast(NOTHING_FOUND)
      meter = { thisCopyDate: text(customer.thisCopyDate), thisTo: text(customer.thisTo) }
    },
    () => {}, // Without a network the task itself says enough.
  )

  return {
    task: openMeterTask(),
    lines: lines(reason),
    offline,
    showCustomer: () => navigation.open('/pages/data/details', { clientId }),
    enter: () => navigation.open(entry, offline ? { clientId, ...meter } : {}),
  }
}
