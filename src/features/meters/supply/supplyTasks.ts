import { getMeterStopOpenTask, type SupplyKind, type SupplyTask } from '@/api/waterSupply'
import { SUPPLY_TASK } from '@/common/openedTasks'
import { text } from '@/common/stored'
import { answerOf, NO_DATA, type List } from '@/engines/lists'

/** Customers whose water is to be stopped or restored. */
const supplyTasks = (type: SupplyKind, page: string): List<SupplyTask, 'cardNo' | 'address'> => ({
  async load({ searched }) {
    const conditions = searched && { cardNo: '', address: '', ...searched }
    return answerOf(await getMeterStopOpenTask(type, conditions), NO_DATA)
  },
  search: {
    fields: [
      { name: 'cardNo', label: '户号：' },
      { name: 'address', label: '地址：' },
    ],
  },
  card: (task) => ({
    name: text(task.户名),
    lines: [
      { label: '户号：', value: text(task.户号) },
      { label: '生成时间：', value: text(task.任务生成日期) },
      { label: '地址：', value: text(task.地址), wide: true },
    ],
  }),
  opens: (task) => ({ page, hands: { [SUPPLY_TASK]: task } }),
})

export const toStop = () => supplyTasks('1', '/pages/data/stopDetails')
export const toRestore = () => supplyTasks('2', '/pages/data/recoverDetails')
