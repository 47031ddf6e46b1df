import { uploadSurvey } from '@/api/census'
import { draftOf } from '@/common/drafts'
import { deleteOwnPhotos, isPhotoOf, listPhotos, withoutLostPhotos } from '@/common/photos'
import { all, type Condition } from '@/common/sqllite_utils/condition'
import { sentSurvey } from '@/common/sqllite_utils/schema/censusTable'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { isSet, text } from '@/common/stored'
import { isTask, ownTasks, resultsIn, taskKey, UNSENT } from '@/common/tasks'
import { fromTable, type List, type ListRow } from '@/engines/lists'
import { askToGiveUp, outbox, round, whole, type Outbox, type Sent } from '@/engines/outbox'
import { photoOutbox } from '@/engines/photos'
import { surveyCard } from './surveyCard'
import type { Task } from './surveyFindings'
import { openForm } from './surveyTasks'

const PHOTOS = `type in ('pc1', 'pc2')`
const ownSurveys = () => all(UNSENT, ownTasks('tb_task_pc'))

/** "2027-3-5 9:7:3", as the server wants it. */
const moment = (now = new Date()) =>
  [
    [now.getFullYear(), now.getMonth() + 1, now.getDate()].join('-'),
    [now.getHours(), now.getMinutes(), now.getSeconds()].join(':'),
  ].join(' ')

/** What the server left out of a task goes back as nothing. The phone keeps it as the text "undefined" or "null". */
const plain = (task: object) =>
  Object.fromEntries(
    Object.entries(task).map(([column, value]) => [
      column,
      value === '' || isSet(value) ? value : null,
    ]),
  ) as unknown as Task

const columns = Object.keys(sentSurvey) as (keyof typeof sentSurvey)[]

/** What the survey found. The customer's data stay as they were put right. */
const findings = [
  ...(['meterCondition', 'surveyMeterNo', 'caliberCondition', 'surveyCaliber'] as const),
  ...(['surveyReading', 'isread', 'surveyLocation', 'meterBoxNo', 'runCondition'] as const),
  ...(['waterStatus', 'isConnect', 'hangMethod', 'secondSupply'] as const),
  ...([
    'surveyAddress',
    'gpspoint',
    'foundPlace',
    'photoFile',
    'otherPhotoFile',
    'remark',
  ] as const),
]

const surveys = outbox({
  title: '普查数据',
  ...resultsIn('tb_task_pc'),
  columns,
  name: 'clientId',
  // The task counts as never begun: the next download brings it anew, or takes it away.
  givenUp: { finished: 0, ...Object.fromEntries(findings.map((column) => [column, null])) },
  after: {
    // A colleague's photos of the same task don't count: they wait until he sends them, perhaps for ever.
    sql: `not exists (select 1 from pht_record photo
      where ${isPhotoOf('tb_task_pc', 'photo')} and photo.${PHOTOS} and photo.isupload is not '1'
        and (coalesce(photo.userno, '') in ('', copyUser)
          or coalesce(copyUser, '') in ('', 'undefined', 'null')))`,
    otherwise: '照片未上传',
  },
  post: async (tasks) => whole(await uploadSurvey(tasks.map(plain), moment())),
})

/** Only what the user sees listed is sent. */
let listed: Condition

const photos: Outbox = {
  title: '照片',
  async send(_, reached) {
    const waiting = await listPhotos({ sent: false, toSend: true })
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

/** Makes a survey a task again that the server will never take. */
export async function giveUpSurvey(task: ListRow<'tb_task_pc'>): Promise<boolean> {
  const { sql, values } = all(ownSurveys(), isTask('tb_task_pc', task))
  const [row] = await selectSql<{ rowid: number; name: unknown }>(
    `select rowid, clientId name from tb_task_pc where ${sql}`,
    'smartphone',
    values,
  )
  if (!row || !(await askToGiveUp(surveys, row))) return false
  draftOf(taskKey('tb_task_pc', task)).drop()
  await deleteOwnPhotos('tb_task_pc', task)
  return true
}

/** The user's surveys that wait for the server. */
export const surveysToSend = (): List<ListRow<'tb_task_pc'>, Name> => ({
  ...fromTable({ table: 'tb_task_pc', tabs: [{ rows: { sql: UNSENT } }] }),
  search: {
    oneAtATime: true,
    endsWithPage: true,
    fields: [
      { name: 'clientId', label: '户号' },
      { name: 'clientAddress', label: '地址' },
      { name: 'clientName', label: '户名' },
      { name: 'mobileNo', label: '手机号码' },
    ],
  },
  card: (task) => surveyCard(task, []),
  opens: (task) => openForm(task, task.communityNo),
})
