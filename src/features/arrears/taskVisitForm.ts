import { IconListDetails } from '@tabler/icons-vue'
import { hasPaid } from '@/api/arrears'
import { Problem } from '@/common/problemText'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { flag, number, text } from '@/common/stored'
import { isOwn, isTask, taskKey } from '@/common/tasks'
import {
  ask,
  code,
  keepInRow,
  optionOf,
  type Action,
  type Form,
  type Option,
} from '@/engines/forms'
import { askToGiveUp, refusalOf, SEND_AGAIN } from '@/engines/outbox'
import { deleteOwnPhotos, photographed } from '@/common/photos'
import { recordedPhotos, type Photo } from '@/engines/photos'
import type { LineActions, Line } from '@/engines/records'
import { toast } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { storedText } from '@/platform/storage'
import { sendsByItself } from '@/store/user'
import { mayGoAgain, sendVisits, visits } from './visits'

type Task = TableRow<'tb_task_ck'> & { rowid?: number }

interface Visit {
  manner?: Option
  remark: string
  photos: Photo[]
}

const manners = ['通知单催缴', '电话催缴', '其他'].map((text) => ({ text, value: text }))

const stopSigns: Record<string, string> = { 0: '否', 1: '是' }

/** What the collector knows of the customer. */
export const debt: Line<Task, 'periods'>[] = [
  {
    label: '欠费金额：',
    shows: 'arrearsmoney',
    red: ({ arrearsmoney }) => number(arrearsmoney) > 0,
    strong: true,
    does: 'periods',
  },
  { label: '欠费期数：', shows: 'arrearscount' },
  { label: '欠费违约金：', shows: 'arrearliquidated' },
  { label: '本月水量：', shows: 'practicalwater' },
  { label: '业主电话：', shows: 'hostphone', does: 'call' },
  { label: '短信号码：', shows: 'mobilephone', does: 'call' },
  { label: '报停标志：', shows: ({ stopsign }) => stopSigns[text(stopsign)] ?? text(stopsign) },
]

export const debtActions: LineActions<Task, 'periods'> = {
  periods: {
    icon: IconListDetails,
    run: ({ reminderid }) =>
      navigation.open('/pages/business/bcopy/detailArrears', { reminderid: text(reminderid) }),
  },
}

/** The task that a page was opened for; a customer may have several. */
export async function findTask(query: {
  clientid?: string
  reminderid?: string
  meterid?: string
}): Promise<Task | undefined> {
  const own = isOwn('visitor')
  const [task] = await selectSql<Task>(
    `select rowid, * from tb_task_ck where clientid = ? and ? in ('', cast(reminderid as text))
      order by meterid is ? desc, ${own.sql} desc, rowid limit 1`,
    'smartphone',
    [...[query.clientid, query.reminderid, query.meterid].map(text), ...own.values],
  )
  if (task) void tellWhetherPaid(text(task.clientid))
  else toast('查询不到数据')
  return task
}

async function tellWhetherPaid(clientid: string): Promise<void> {
  const paid = await hasPaid(clientid).catch(() => undefined)
  if (paid !== undefined) toast(paid ? '该用户欠费已缴清' : '该用户欠费未缴清')
}

const KEPT = '未能上传，已保存在手机上'

/** Keeps the visit in its row, and sends it from there: now, or later if it doesn't get through. */
async function send(task: Task, { manner, remark }: Visit): Promise<string> {
  const { reminderid, clientid, meterid, isupload } = task
  const visit = { remidermode: code(manner), remark, visitor: storedText('userno'), refusal: null }
  await keepInRow('tb_task_ck', { reminderid, clientid, meterid, isupload }, visit)
  if (!sendsByItself()) return KEPT
  const own = isTask('tb_task_ck', task)
  const { taken, left, unanswered, message } = await sendVisits(own)
  // If nothing is left, another upload has taken it along.
  if (taken || !(left.length || message)) return '更新成功'
  if (unanswered || (await visits.doubtful(own)).length) return KEPT
  throw new Problem(['更新失败', message].filter(Boolean).join('：'))
}

/** For a visit that the server will never take. */
const givingUp = (task: Task): Action<Visit> => ({
  text: '放弃',
  before: [() => askToGiveUp(visits, { rowid: task.rowid ?? 0, name: task.clientid })],
  async run() {
    await deleteOwnPhotos('tb_task_ck', task)
    return ''
  },
  sendsNothing: true,
})

/** A visit to somebody who owes money. */
export function taskVisitForm(task: Task): Form<Visit> {
  const isDone = flag(task.isupload)
  const isMade = text(task.remidermode) !== ''
  const isColleagues = isMade && ![storedText('userno'), ''].includes(text(task.visitor))
  const locked = () => isDone || isColleagues
  return {
    id: taskKey('tb_task_ck', task),
    customer: { clientId: task.clientid, clientName: task.clientname, address: task.address },
    values: {
      manner: optionOf(text(task.remidermode), manners) ?? manners[0],
      remark: text(task.remark),
      photos: [],
    },
    fields: [
      {
        kind: 'line',
        label: '上传状态：',
        text: () => `由工号${text(task.visitor)}完成，待其登录后上传`,
        shown: () => isColleagues && !isDone,
      },
      { kind: 'choice', name: 'manner', label: '催缴方式：', options: () => manners, locked },
      {
        kind: 'longText',
        name: 'remark',
        label: '备注：',
        placeholder: '请备注催费结果',
        locked,
      },
      {
        kind: 'photos',
        name: 'photos',
        label: '照片：',
        perPick: 1,
        keeps: locked() ? Infinity : 0,
        album: recordedPhotos({ ...photographed('tb_task_ck', task), kind: 'levyF' }),
      },
    ],
    actions: locked()
      ? []
      : [
          ...(refusalOf(task) ? [givingUp(task)] : []),
          {
            text: '提交',
            before: [
              // A notice stands there at first: whoever has called instead could miss that.
              ({ manner }) => ask(`是否提交催费任务（${code(manner)}）`)(),
              () => mayGoAgain(() => SEND_AGAIN, isTask('tb_task_ck', task)),
            ],
            run: (visit) => send(task, visit),
          },
        ],
  }
}
