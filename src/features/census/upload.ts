import { uploadSurvey } from '@/api/census'
import { isPhotoOf, listPhotos, withoutLostPhotos } from '@/common/photos'
import { all, type Condition } from '@/common/sqllite_utils/condition'
import { columnsOf, type TableRow } from '@/common/sqllite_utils/schema'
import { isSet, text } from '@/common/stored'
import { ownTasks, resultsIn, UNSENT } from '@/common/tasks'
import { fromTable, type List, type ListRow } from '@/engines/lists'
import { outbox, round, whole, type Outbox, type Sent } from '@/engines/outbox'
import { photoOutbox } from '@/engines/photos'
import { surveyCard } from './card'
import { openForm } from './tasks'

type Task = TableRow<'tb_task_pc'>

const PHOTOS = `type in ('pc1', 'pc2')`
const ownSurveys = () => all(UNSENT, ownTasks('tb_task_pc'))

/** "2027-3-5 9:7:3", as the server wants it. */
const moment = (now = new Date()) =>
  [
    [now.getFullYear(), now.getMonth() + 1, now.getDate()].join('-'),
    [now.getHours(), now.getMinutes(), now.getSeconds()].join(':'),
  ].join(' ')

/** What the server left out of a task goes back as nothing, not as the word under which the phone keeps it. */
const plain = (task: object) =>
  Object.fromEntries(
    Object.entries(task).map(([column, value]) => [
      column,
      value === '' || isSet(value) ? value : null,
    ]),
  ) as unknown as Task

/** A survey goes back as the whole task. */
const columns = columnsOf('tb_task_pc').filter((column) => column !== 'refusal') as Exclude<
  keyof Task,
  'refusal'
>[]

const surveys = outbox({
  title: '普查数据',
  ...resultsIn('tb_task_pc'),
  columns,
  name: 'clientId',
  after: {
    sql: `not exists (select 1 from pht_record photo
      where ${isPhotoOf('tb_task_pc', 'photo')} and photo.${PHOTOS} and photo.isupload is not '1')`,
    otherwise: '照片未上传',
  },
  post: async (tasks) => whole(await uploadSurvey(tasks.map(plain), moment())),
})

/** Only what the user sees listed is sent. */
let listed: Condition

const photos: Outbox = {
  title: '照片',
  async send(_, reached) {
    const waiting = await listPhotos({ sent: false })
    await withoutLostPhotos(waiting.filter(({ type }) => ['pc1', 'pc2'].includes(text(type))))
    return photoOutbox().send(all(listed, PHOTOS), reached)
  },
}

const upload = round(photos, { ...surveys, send: () => surveys.send(listed) })
/** How far the upload is, while one runs. */
export const uploadSteps = upload.steps

/** Sends surveys, their photos first. Gives nothing while another upload runs. */
export async function sendSurveys(
  tasks: readonly ListRow<'tb_task_pc'>[],
): Promise<Sent[] | undefined> {
  if (uploadSteps.value) return undefined
  const accounts = JSON.stringify(tasks.map(({ clientId }) => clientId))
  listed = { sql: 'clientId in (select value from json_each(?))', values: [accounts] }
  return upload.start()
}

type Name = 'clientId' | 'clientAddress' | 'clientName' | 'mobileNo'

/** The user's surveys that wait for the server. `problemOf` tells why one stayed behind. */
export const surveysToSend = (
  problemOf: (clientId: string) => string | undefined,
): List<ListRow<'tb_task_pc'>, Name> => ({
  ...fromTable({ table: 'tb_task_pc', tabs: [{ rows: ownSurveys() }] }),
  search: {
    oneAtATime: true,
    fields: [
      { name: 'clientId', label: '户号' },
      { name: 'clientAddress', label: '地址' },
      { name: 'clientName', label: '户名' },
      { name: 'mobileNo', label: '手机号码' },
    ],
  },
  card(task) {
    const card = surveyCard(task, [])
    const problem = problemOf(text(task.clientId))
    const told = problem ? [{ label: '失败原因：', value: problem, wide: true, red: true }] : []
    return { ...card, lines: [...card.lines, ...told] }
  },
  opens: (task) => openForm(task, task.communityNo),
})
