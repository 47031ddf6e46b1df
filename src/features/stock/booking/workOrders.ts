import { getWorkflowMeterInfoList, type WorkOrder } from '@/api/warehouse'
import type { List } from '@/engines/lists'

type Filter = 'workflowId' | 'workflowName' | 'objectName' | 'createTime' | 'bindingNum'

const PAGE = 10
const everything = {
  workflowId: '',
  workflowName: '',
  objectName: '',
  createTime: '',
  bindingNum: '',
}

/** Work orders for which meters can go out. One type of stock-out is for a single order. */
export const workOrders = (bindingType: string, outboundType: string): List<WorkOrder, Filter> => ({
  size: PAGE,
  more: 'next',
  loads: 'opened',
  async load({ page, searched }) {
    const filter = { ...everything, ...searched }
    const binding = { bindingType, outboundType }
    const { records, total } = await getWorkflowMeterInfoList(filter, page, binding)
    return { rows: records, ended: !records.length || page * PAGE >= total }
  },
  search: {
    opener: '高级搜索',
    button: '确定',
    beginsEmpty: true,
    fields: [
      { name: 'workflowId', label: '工单编号' },
      { name: 'workflowName', label: '工单名称' },
      { name: 'objectName', label: '项目名称' },
      { name: 'createTime', label: '发起日期', kind: 'date' },
      { name: 'bindingNum', label: '捆绑编号' },
    ],
  },
  chooses: { id: ({ workflowId }) => workflowId, one: outboundType === '1', lasts: true },
  card: ({ workflowId, workflowName, objectName, bindingNum }) => ({
    name: workflowId,
    lines: [
      { label: '工单名称：', value: workflowName },
      { label: '捆绑编号：', value: bindingNum },
      { label: '项目名称：', value: objectName, wide: true },
    ],
  }),
})
