import { getMaintainTask, getSurfaceWellTask, type MaintenanceTask } from '@/api/maintenance'
import { DEVICE_TASK } from '@/common/openedTasks'
import { text } from '@/common/stored'
import { answerOf, NO_DATA, type List, type SearchField } from '@/engines/lists'
import type { MisReply } from '@/http/mis'

const PAGE = 20

interface Kind<Name extends string> {
  fields: readonly SearchField<Name>[]
  ask(
    asked: { pagenum: number } & Partial<Record<Name, string>>,
  ): Promise<MisReply<MaintenanceTask[] | ''>>
  address: 'address' | 'addRess'
}

const tasks = <Name extends string>({
  fields,
  ask,
  address,
}: Kind<Name>): List<MaintenanceTask, Name> => ({
  size: PAGE,
  grows: PAGE,
  load: async ({ size, searched }) =>
    answerOf(await ask({ ...searched, pagenum: size } as Parameters<typeof ask>[0]), NO_DATA),
  search: { fields },
  card: (task) => ({
    name: text(task.clientName),
    lines: [
      { label: '户号：', value: text(task.clientId) },
      { label: '表身号：', value: text(task.meterNo) },
      { label: '地址：', value: text(task[address]), wide: true },
    ],
  }),
  opens: (task) => ({
    page: '/pages/business/bmeter/deviceDetail',
    hands: { [DEVICE_TASK]: task },
  }),
})

/** Work on equipment beside the meters. `type` narrows the list, where a menu names one. */
export const equipmentTasks = (type?: string) =>
  tasks({
    ask: (asked) => getMaintainTask({ ...asked, type }),
    address: 'address',
    fields: [
      { name: 'sheetNo', label: '表册号：' },
      { name: 'meterNo', label: '表身号：' },
      { name: 'clientId', label: '户号：' },
      { name: 'address', label: '地址：' },
    ],
  })

export const wellTasks = (type?: string) =>
  tasks({
    ask(asked) {
      // The first request names no conditions. Each later one has to name all of them, also the empty ones.
      const opens = asked.pagenum === PAGE && Object.keys(asked).length === 1
      const conditions = opens ? {} : { address: '', clientId: '', wellNo: '' }
      return getSurfaceWellTask({ ...conditions, ...asked, type })
    },
    address: 'addRess',
    fields: [
      { name: 'clientId', label: '户号：' },
      { name: 'address', label: '地址：' },
      { name: 'wellNo', label: '表井编号：' },
    ],
  })
