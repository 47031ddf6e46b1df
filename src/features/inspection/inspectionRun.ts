import { patrolDataDown, patrolTaskUpdate } from '@/api/inspection'
import { draftOf } from '@/common/drafts'
import { all, is } from '@/common/sqllite_utils/condition'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { Problem } from '@/common/problemText'
import { flag, text } from '@/common/stored'
import { ownTasks } from '@/common/tasks'
import { checkOpenGPSServiceByAndroid } from '@/common/util'
import { ask, keepInRow, openAgain, type Action, type Form } from '@/engines/forms'
import { mayHaveArrived } from '@/http/attempt'
import { isWordless, Refused } from '@/http/failure'
import { lastWords } from '@/http/lastWords'
import { accepted } from '@/http/mis'
import { alert, toast, withLoading } from '@/platform/dialogs'
import { getLocation, LocationError } from '@/platform/location'
import { navigation } from '@/platform/navigation'
import { storage, storedText } from '@/platform/storage'
import {
  endTrack,
  resumeTrack,
  runningInspection,
  startInspectionTrack,
  inspectionState,
  type Inspection,
} from './inspections'
import { reportOn } from './projectReport'

interface Run {
  remark: string
}

const hasGps = async () => !(await checkOpenGPSServiceByAndroid())

/** Whether the phone may tell where it is: the track needs that. A first position that is only slow may come later. */
async function givesPosition(): Promise<boolean> {
  const isRefused = await withLoading('获取位置中...', () =>
    getLocation({ timeout: 2000 }).then(
      () => false,
      (error: unknown) => error instanceof LocationError && error.reason === 'denied',
    ),
  )
  if (!isRefused) return true
  if (await hasGps()) toast('您未开启位置信息权限，请允许后再开始巡检')
  return false
}

async function noneRuns(): Promise<boolean> {
  const other = await runningInspection()
  if (other) toast('请去结束或暂停已巡检的任务')
  return !other
}

const keep = (checkid: string, values: Partial<Inspection>) =>
  keepInRow('tb_task_xj', { checkid }, values)

const tooEarly: Action<Run> = {
  text: '工程上报',
  before: [
    () => {
      toast('请点击巡检开始')
      return false
    },
  ],
  run: async () => '',
}

const begin = (checkid: string): Action<Run> => ({
  text: '巡检开始',
  before: [givesPosition, ask('是否开始巡检'), noneRuns],
  async run({ remark: checkremark }) {
    const checkuser = storedText('userno')
    await keep(checkid, { finished: 1, isSuspend: 1, checkuser, checkremark })
    startInspectionTrack(checkid)
    return ''
  },
  after: openAgain,
})

async function isOverAtServer(checkid: string): Promise<boolean> {
  const { data = [] } = await patrolDataDown()
  return data.some(({ checkId, isupload }) => text(checkId) === checkid && flag(isupload))
}

/** Ends the inspection, and tells whether the server has this remark. It refuses to end an inspection twice. */
async function endAtServer(
  checkid: string,
  remark: string,
  { send, areThere }: ReturnType<typeof lastWords>,
): Promise<boolean> {
  try {
    await send(() => accepted(patrolTaskUpdate(checkid, remark)))
    return true
  } catch (error) {
    if (mayHaveArrived(error)) {
      const trouble = isWordless(error) ? '网络异常' : '服务器暂时无法访问'
      throw new Problem(`${trouble}，巡检仍在进行。恢复后请再次点击“巡检结束”`)
    }
    const isOver = error instanceof Refused && (await isOverAtServer(checkid).catch(() => false))
    if (!isOver) throw error
    return areThere
  }
}

/** Only an inspection that runs leads to its report: one that wasn't sent would be lost. */
const wantsToEnd = (checkid: string) => () => {
  const isReportLeft = draftOf(reportOn(checkid)).answers() !== undefined
  const lost = isReportLeft ? '有工程上报尚未提交，巡检结束后无法再提交。' : ''
  return ask(`${lost}是否结束巡检`)()
}

const end = (checkid: string): Action<Run> => ({
  text: '巡检结束',
  before: [hasGps, { at: 'remark', text: '请填写巡检备注原因' }, wantsToEnd(checkid)],
  async run({ remark: checkremark }) {
    const words = lastWords(`inspection ${checkid}`, checkremark)
    const isKnown = await endAtServer(checkid, checkremark, words)
    endTrack(checkid)
    await keep(checkid, { isupload: 1, isSuspend: 0, checkremark })
    words.forget()
    if (isKnown) return '提交成功'
    void alert({ title: '巡检已结束', content: '服务器可能没有收到您最后填写的备注，请告知管理员' })
    return ''
  },
  findsOut: true,
  after: openAgain,
})

const report = (checkid: string): Action<Run> => ({
  text: '工程上报',
  async run({ remark: checkremark }) {
    await keep(checkid, { checkremark })
    return ''
  },
  sendsNothing: true,
  after() {
    storage.set('managetype', { clientId: '', address: '', checkid })
    return navigation.open('/pages/data/dcopy/EnginReport')
  },
})

/** An inspection, from its beginning to its end. */
export async function inspectionRun(checkid = ''): Promise<Form<Run> | undefined> {
  const own = all(is('checkid', checkid), ownTasks('tb_task_xj'))
  const [task] = await selectSql<Inspection>(
    `select * from tb_task_xj where ${own.sql} order by rowid limit 1`,
    'smartphone',
    own.values,
  )
  if (!task) return undefined
  await resumeTrack()
  const state = inspectionState(task)
  return {
    id: `inspection ${checkid}`,
    values: { remark: text(task.checkremark) },
    fields: [
      {
        kind: 'line',
        label: '巡检状态：',
        text: () => '已巡检',
        shown: () => state === 'done',
      },
      { kind: 'line', label: '巡检类型：', text: () => text(task.checktype) },
      { kind: 'line', label: '巡检内容：', text: () => text(task.checkcontent) },
      {
        kind: 'longText',
        name: 'remark',
        label: '巡检备注：',
        placeholder: '请添加原因',
        maxLength: 300,
        opensCard: true,
        locked: () => state === 'done',
      },
    ],
    actions: {
      new: [tooEarly, begin(checkid)],
      begun: [end(checkid), report(checkid)],
      done: [],
    }[state],
  }
}
