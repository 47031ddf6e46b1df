import { forEdition } from '@/config/forEdition'

/** What the utility calls a customer's water that is stopped or runs again. */
export const words = forEdition(
  { title: '停复水', stop: '停水任务', restore: '复水任务', onlyDebtors: false },
  {
    quarnis: { title: '开关阀', stop: '关阀任务', restore: '开阀任务', onlyDebtors: true },
  },
)
