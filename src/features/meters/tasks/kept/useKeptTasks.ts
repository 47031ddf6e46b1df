import { shallowRef } from 'vue'
import { chooseFrom } from '@/common/chooseFrom'
import { dictionary, optionsOf } from '@/common/dictionary'
import { all, is } from '@/common/sqllite_utils/condition'
import { deleteSql } from '@/common/sqllite_utils/sqlutil'
import { flag, text } from '@/common/stored'
import { fromTable, useList, type List, type ListRow } from '@/engines/lists'
import { ownTasks, UNSENT } from '@/common/tasks'
import { uploadTags } from '@/features/tasks'
import { confirmAtLeft, toast } from '@/platform/dialogs'
import { taskPage } from '../hub'
import { taskLines } from '../taskLists'
import { refreshTasks } from './workDownloads'
import { changing, dismantling, type KeptTable, type Work } from './works'

const orders = [
  { name: '户号', by: 'clientId' },
  { name: '表位号', by: 'copymeterno' },
  { name: '表身号', by: 'oldMeterNo' },
  { name: '分派时间', by: 'assignDate' },
].flatMap(({ name, by }) => [
  { name: `${name} 正序`, sql: `"${by}"` },
  { name: `${name} 反序`, sql: `"${by}" desc` },
])

type Column = 'clientId' | 'clientName' | 'address' | 'oldMeterNo' | 'type' | 'copymeterno'

/** The fitter's tasks on the phone, and what he does with all of them. */
export function useKeptTasks(work: Work) {
  const { table, name, types, workType, pages } = work
  const own = ownTasks(table)
  const order = shallowRef(orders[0])

  const list: List<ListRow<KeptTable>, Column> = {
    ...fromTable({
      table,
      tabs: ['finished is not 1 and isupload is not 1', 'finished is 1', UNSENT].map((rows) => ({
        rows: { sql: rows },
      })),
      order: () => order.value.sql,
      finds: { type: (code) => is('type', code) },
    }),
    tabs: ['待办', '已办'],
    beside: [{ title: '待上传', page: `${pages}/uploaddata` }],
    size: 20,
    search: {
      oneAtATime: true,
      endsWithTab: work === changing,
      endsWithPage: work === changing,
      fields: [
        { name: 'clientId', label: '户号', kind: 'number' },
        { name: 'clientName', label: '户名' },
        { name: 'address', label: '地址' },
        { name: 'oldMeterNo', label: '表身号' },
        {
          name: 'type',
          label: `${name}类型`,
          options: () => optionsOf(dictionary.kind(types)),
        },
        { name: 'copymeterno', label: '表位号' },
      ],
    },
    async pulled() {
      await refreshTasks(work)
      if (work === dismantling) state.index.value = 0
    },
    card: (task) => ({
      name: text(task.clientName),
      tags: uploadTags(task),
      lines: [
        ...taskLines(task),
        ...(work === changing ? [{ label: '表位号：', value: text(task.copymeterno) }] : []),
        { label: '分派时间：', value: text(task.assignDate) },
      ],
    }),
    opens: (task) => (flag(task.isupload) ? undefined : taskPage(workType, task)),
  }
  const state = useList(list)

  async function sort() {
    const chosen = await chooseFrom(orders, ({ name }) => name, `排序：${order.value.name}`)
    if (!chosen) return
    order.value = chosen
    await state.reload()
  }

  async function deleteSent() {
    if (!(await confirmAtLeft({ title: '提示', content: '是否删除已上传的数据!' }))) return
    const sent = all(own, 'finished is 1 and isupload is 1')
    await deleteSql(table, sent.sql, 'smartphone', sent.values)
    toast('已删除')
    await state.reload()
  }

  return { state, order, sort, deleteSent }
}
