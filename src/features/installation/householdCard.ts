import { IconHomePlus } from '@tabler/icons-vue'
import type { HouseholdRecord } from '@/api/households'
import { text } from '@/common/stored'
import { billBadge } from '@/features/workflow'

export type Owner = '户主名称' | '业主名称'

/** The household of a list, with the name that its page shows. */
export const householdCard = (household: HouseholdRecord, owner: Owner = '户主名称') => ({
  icon: IconHomePlus,
  badge: billBadge(household),
  name: text(household[owner]),
  lines: [
    { label: '地址：', value: text(household.用水地址) || text(household.地址), wide: true },
    ...(['户号', '单据编号', '客户编号'] as const).map((member) => ({
      label: `${member}：`,
      value: text(household[member]),
    })),
  ],
})
