import { shallowRef } from 'vue'
import { reminderFeeUpload } from '@/api/arrears'
import { oneAtATime } from '@/common/oneAtATime'
import { isPhotoOf } from '@/common/photos'
import { all, type Condition } from '@/common/sqllite_utils/condition'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { isOwn } from '@/common/tasks'
import {
  doubtsOf,
  leftBehind,
  outbox,
  SEND_AGAIN,
  whole,
  type Progress,
  type Sent,
} from '@/engines/outbox'
import { photoOutbox } from '@/engines/photos'
import { isOk } from '@/http/mis'
import { alert, confirm, toast } from '@/platform/dialogs'

/** Visits that the server hasn't got. `remidermode` is how the customer was reminded: it is empty before a visit. */
const waits = () => ({ sql: `isupload is not 1 and coalesce(remidermode, '') <> ''` })

export const visits = outbox({
  title: '催费任务',
  table: 'tb_task_ck',
  owner: 'visitor',
  columns: ['reminderid', 'clientid', 'remark', 'remidermode'],
  gathers: {
    photos: `select group_concat(iname) from (select iname from pht_record
      where ${isPhotoOf('tb_task_ck')} and type = 'levyF' order by rowid)`,
  },
  name: 'clientid',
  waits,
  singly: 1,
  // Its form and a network that is back may send it at the same moment: what the one got no answer for, the other leaves.
  held: async (): Promise<Map<number, string>> =>
    new Map((await visits.doubtful()).map(({ rowid }) => [rowid, ''])),
  async post([{ reminderid, clientid, remark, remidermode, photos }]) {
    const reply = await reminderFeeUpload({
      remiderid: reminderid,
      cardno: clientid,
      remindResult: text(remark),
      remidermode: text(remidermode),
      photofile: text(photos),
    })
    if (isOk(reply) && text(reply.msg) !== '1') return { refused: 'all', message: '' }
    return whole(reply)
  },
  taken: () => ({ finished: 1 }),
  givenUp: { remidermode: '', remark: '' },
})

export async function countWaiting(): Promise<number> {
  const { sql, values } = all(waits(), isOwn('visitor'))
  const [{ n }] = await selectSql<{ n: number }>(
    `select count(*) n from tb_task_ck where ${sql}`,
    'smartphone',
    values,
  )
  return n
}

const { running, alone } = oneAtATime<{ text: string; place?: number; total?: number }>()
export const runningVisits = running

const words = { text: '上传中,请稍等' }

/** Counts what has reached the server, for the lists that show it. */
export const visitsTaken = shallowRef(0)

export async function sendVisits(only?: Condition, reached?: Progress): Promise<Sent> {
  const sent = await visits.send(only, reached)
  visitsTaken.value += sent.taken
  return sent
}

/** A visit must not count twice: one that may have arrived goes out again only if its user says so. */
export async function mayGoAgain(question: (count: number) => string, only?: Condition) {
  const doubtful = await visits.doubtful(only)
  if (!doubtful.length) return true
  const isSure = await confirm({ title: '提示', content: question(doubtful.length) })
  if (isSure) doubtsOf('tb_task_ck').settle(doubtful)
  return isSure
}

async function sendAll(reached?: Progress): Promise<Sent> {
  // A colleague's photos go with his visits.
  await photoOutbox().send(all(`type = 'levyF'`, isOwn('userno')))
  const doubtful = (await visits.doubtful()).map(({ rowid }) => rowid)
  const clear = {
    sql: 'rowid not in (select value from json_each(?))',
    values: [JSON.stringify(doubtful)],
  }
  return sendVisits(clear, reached)
}

/** Sends the visits that didn't get through when they were made, their photos first. */
export const sendWaiting = () =>
  alone(words, async (reached) => {
    await mayGoAgain((count) => `${count}个催费任务${SEND_AGAIN}`)
    const sent = await sendAll((place, total) => reached({ ...words, place, total }))
    if (sent.left.length) void alert({ title: '更新失败', content: leftBehind([sent]) })
    else if (sent.taken) toast('更新成功')
  })

/** The same in the background, without a question or a word. */
export const sendQuietly = () => alone(words, async () => void (await sendAll()))
