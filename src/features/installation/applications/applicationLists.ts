import { IconClock } from '@tabler/icons-vue'
import {
  getDelayedlist,
  getOpenApplications,
  type SpecialApplication,
} from '@/api/specialApplications'
import { text } from '@/common/stored'
import type { List } from '@/engines/lists'
import { kindName } from './applicationKinds'
import { namedMembers } from './decide'

const line = (application: SpecialApplication) => (label: keyof SpecialApplication) => ({
  label: `${label}：`,
  value: text(application[label]),
  wide: label === '工程地址',
})

/** So many are shown at first, of those that nobody has decided. Whoever asks for more sees the others, too. */
const OPEN_ONES = 20

/** Those that the user has to decide about, or has decided. */
export const ownApplications: List<SpecialApplication, 'verifierstatus'> = {
  size: OPEN_ONES,
  grows: 20,
  search: {
    findsMore: true,
    fields: [
      {
        name: 'verifierstatus',
        label: '类型',
        options: () => [
          { text: '已审批', value: '2' },
          { text: '未审批', value: '0' },
        ],
      },
    ],
  },
  async load({ searched, page, size }) {
    const status = searched || size > OPEN_ONES ? (searched?.verifierstatus ?? '') : '0'
    return { rows: await getDelayedlist(status, { page, pagenum: size }) }
  },
  card: (application) => ({
    icon: IconClock,
    name: text(application.工程名称),
    lines: (['工程地址', '单据编号', '申请人'] as const).map(line(application)),
  }),
  opens: (application) => ({
    page: '/pages/data/dpackage/specialApply',
    query: { billno: '', processid: '' },
    hands: { applyData: application },
  }),
}

/** Those of the whole company that nobody has decided yet. */
export const openApplications: List<SpecialApplication> = {
  async load() {
    const applications = await getOpenApplications()
    return {
      rows: applications.map((each) => ({ ...each, 业务类型: kindName(text(each.业务类型)) })),
    }
  },
  card: (application) => ({
    icon: IconClock,
    name: text(application.工程名称),
    lines: (['工程地址', '工程编号', '业务类型'] as const).map(line(application)),
  }),
  opens(application) {
    const members = [...namedMembers, '延时编号', '单据编号', '处理编号', '申请完成时间'] as const
    return {
      page: '/pages/data/specialDetail',
      query: Object.fromEntries(members.map((member) => [member, text(application[member])])),
    }
  },
}
