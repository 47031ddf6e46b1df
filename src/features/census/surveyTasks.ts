import type { SurveyPlace } from '@/api/census'
import { all, is } from '@/common/sqllite_utils/condition'
import { text } from '@/common/stored'
import { filledByDownload } from '@/common/offeredDownloads'
import { fromGroups, fromTable, type Group, type List, type ListRow } from '@/engines/lists'
import { uploadTags } from '@/features/tasks'
import { originTags, stateTags, surveyCard } from './surveyCard'

type Task = ListRow<'tb_task_pc'>

interface Community extends Group {
  sheetNo: string
  areaName: string
}

const filledBy = filledByDownload('普查数据下载')

/** The user's tasks by community. */
export const communities = (): List<Community> => ({
  ...fromGroups<Community, string>({
    table: 'tb_task_pc',
    by: 'communityNo',
    name: 'sheetName',
    sums: { sheetNo: 'max(sheetNo)', areaName: 'max(areaName)' },
  }),
  filledBy,
  card: ({ key, name, sheetNo, areaName, count, open }) => ({
    progress: { done: count - open, of: count },
    nameLabel: '表册号：',
    name: `${text(sheetNo)} (${text(name)})`,
    lines: [
      { label: '小区号：', value: text(key) },
      { label: '抄表区域：', value: text(areaName) },
    ],
    result: [
      { label: '总普查数：', value: text(count) },
      { label: '未普查数：', value: text(open), waits: open > 0 },
    ],
  }),
  opens: ({ key, sheetNo, areaName }) => ({
    page: '/pages/data/census/censusListarea',
    query: { areaName, communityNo: key, sheetNo },
  }),
})

export const openForm = ({ clientId, id, meterNo }: Task, communityNo: unknown) => ({
  page: '/pages/data/census/censusDetails',
  query: {
    clientId: text(clientId),
    id: text(id),
    meterNo: text(meterNo),
    communityNo: text(communityNo),
  },
})

type Name = 'meterNo' | 'clientId' | 'clientAddress' | 'clientName' | 'backlist'

export type TaskOrder = 'clientAddress' | 'assignDate'

/** The tasks of a community. A search looks through the whole meter book, and finds what was sent as well. */
export function communityTasks(
  { communityNo, sheetNo }: Partial<SurveyPlace>,
  order: () => TaskOrder,
): List<Task, Name> {
  const tab = (finished: 0 | 1) => ({
    rows: all(is('communityNo', communityNo), is('finished', finished), 'isupload = 0'),
    searched: all(is('sheetNo', sheetNo), is('finished', finished)),
  })
  return {
    ...fromTable({
      table: 'tb_task_pc',
      tabs: [tab(0), tab(1)],
      order,
      finds: {
        backlist: () => ({ sql: `coalesce(backReason, '') not in ('', 'undefined', 'null')` }),
      },
    }),
    filledBy,
    tabs: ['待普查', '已普查'],
    size: 20,
    search: {
      oneAtATime: true,
      findsMore: true,
      fields: [
        { name: 'meterNo', label: '表身号' },
        { name: 'clientId', label: '户号' },
        { name: 'clientAddress', label: '地址' },
        { name: 'clientName', label: '户名' },
        { name: 'backlist', label: '驳回', options: () => [{ text: '全部驳回', value: '1' }] },
      ],
    },
    card: (task, at) =>
      surveyCard(task, at ? [originTags(task), uploadTags(task)] : [stateTags(task)], {
        dispatched: at === 1,
      }),
    opens: (task) => openForm(task, communityNo),
  }
}
