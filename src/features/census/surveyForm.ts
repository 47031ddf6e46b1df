import type { TableRow } from '@/common/sqllite_utils/schema'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { flag, number, text } from '@/common/stored'
import { justDone, ownTasks, taskKey } from '@/common/tasks'
import {
  ask,
  code,
  codes,
  keepInRow,
  scanned,
  stay,
  type Check,
  type Field,
  type Form,
  type Option,
} from '@/engines/forms'
import { photographed } from '@/common/photos'
import { recordedPhotos, type Photo } from '@/engines/photos'
import { toast } from '@/platform/dialogs'
import { networkType } from '@/platform/network'
import { answer, answers, entries, entry } from './surveyAnswers'
import { surveyPlace, type Place, type WithPlace } from './surveyPlace'
import type { Placed } from './surveyPosition'

export type Task = TableRow<'tb_task_pc'>

/** What a census taker finds, by the columns that keep it. */
interface Found extends Placed {
  /** The form has added 水量异常 by itself, and takes it back with the typing error. */
  oddByItself: boolean
  /** The form has chosen 不相符 by itself, and takes it back with the other meter's number. */
  differsByItself: boolean
  /** Whoever finds the number on file has none to enter. */
  hidesMeterNo: boolean
  meterCondition?: Option
  surveyMeterNo: string
  caliberCondition?: Option
  surveyCaliber?: Option
  surveyReading: string
  surveyLocation: string
  meterBoxNo: string
  runCondition: Option[]
  waterStatus?: Option
  isConnect?: Option
  hangMethod?: Option
  secondSupply?: Option
  remark: string
  photoFile: Photo[]
  otherPhotoFile: Photo[]
}

/** What a list hands over. A customer may have several surveys; where the server gave no id, the meter tells. */
export type SurveyQuery = Partial<Record<'clientId' | 'id' | 'meterNo', string>>

export async function taskOf({ clientId, id, meterNo }: SurveyQuery): Promise<Task | undefined> {
  const own = ownTasks('tb_task_pc')
  const sql = `select * from tb_task_pc where clientId = ? and ${own.sql}
    order by cast(id as text) is ? desc, meterNo is ? desc, isupload limit 1`
  const values = [text(clientId), ...own.values, text(id), text(meterNo)]
  return (await selectSql<Task>(sql, 'smartphone', values))[0]
}

const LEAST_PHOTOS = 2
const agrees = (condition?: Option) => condition?.text === '相符'
const differs = (condition?: Option) => condition?.text === '不相符'
const USUAL_CALIBER = '50'

const isOnFile = ({ surveyMeterNo }: Found, { meterNo }: Task) =>
  ['', text(meterNo)].includes(surveyMeterNo)

const ODD = '水量异常'
const isOdd = ({ value }: Option) => value === entry('运行情况', ODD)?.value
const isBelow = (reading: unknown, task: Task) =>
  text(reading) !== '' && number(reading) < number(task.thisTo)

/** The office has sent it back, and nobody has saved it since. */
const isReturned = ({ status, hangMethod }: Task) => text(status) === '4' && !text(hangMethod)

/** Saved without a reading, a survey holds the previous one. Rows of earlier versions don't tell, and count as unread. */
function readSoFar(task: Task): string {
  const { surveyReading, thisTo, finished, isread } = task
  const isRead = flag(finished) || (isread === null ? isReturned(task) : flag(isread))
  return isRead || text(surveyReading) !== text(thisTo) ? text(surveyReading) : ''
}

const firstAnswers = (task: Task): Found => ({
  oddByItself: isBelow(task.surveyReading, task) && text(task.runCondition).includes(ODD),
  differsByItself: false,
  hidesMeterNo: false,
  meterCondition: answer('表身号情况', task.meterCondition, '相符'),
  surveyMeterNo: text(task.surveyMeterNo) || text(task.meterNo),
  caliberCondition: answer('普查口径情况', task.caliberCondition, '相符'),
  surveyCaliber: answer('水表口径', task.surveyCaliber),
  surveyReading: readSoFar(task),
  surveyLocation: text(task.surveyLocation) || text(task.meterAddress),
  meterBoxNo: text(task.meterBoxNo),
  runCondition: answers('运行情况', task.runCondition, '无'),
  waterStatus: answer('用水状态', task.waterStatus),
  isConnect: answer('汉字是否', task.isConnect, '是'),
  hangMethod: answer('普查挂表方式', task.hangMethod, '墙表'),
  secondSupply: answer('二次加压', task.secondSupply, '0'),
  surveyAddress: text(task.surveyAddress),
  gpspoint: text(task.gpspoint),
  remark: text(task.remark),
  photoFile: [],
  otherPhotoFile: [],
})

const choice = (
  name: 'waterStatus' | 'isConnect' | 'hangMethod' | 'secondSupply',
  label: string,
  caption: string,
): Field<Found> => ({
  kind: 'choice',
  name,
  label,
  marked: true,
  options: () => entries(caption),
})

const photos = (task: Task, kind: 'pc1' | 'pc2') => ({
  kind: 'photos' as const,
  // A survey that is done already names its new photos, too.
  place: recordedPhotos({
    ...photographed('tb_task_pc', task),
    kind,
    account: null,
    listed: 'at once',
  }),
  // A survey that is done was checked for its photos.
  keeps: kind === 'pc1' && flag(task.finished) ? LEAST_PHOTOS : 0,
  perPick: 1,
  max: 9,
  whenFull: 'clear and pick' as const,
})

const fields = (task: Task, place: Place): Field<Found>[] => [
  {
    kind: 'choice',
    name: 'meterCondition',
    label: '表身号',
    options: () => entries('表身号情况'),
    changed(found) {
      found.differsByItself = false
      found.hidesMeterNo = agrees(found.meterCondition)
      if (found.hidesMeterNo) found.surveyMeterNo = text(task.meterNo)
    },
  },
  {
    kind: 'text',
    name: 'surveyMeterNo',
    label: '普查表身号',
    placeholder: text(task.meterNo),
    aid: scanned,
    shown: ({ hidesMeterNo }) => !hidesMeterNo,
    changed(found) {
      const isOther = !isOnFile(found, task)
      const now = entries('表身号情况').find(isOther ? differs : agrees)
      if (!now || (isOther ? !agrees(found.meterCondition) : !found.differsByItself)) return
      found.meterCondition = now
      found.differsByItself = isOther
    },
  },
  {
    kind: 'choice',
    name: 'caliberCondition',
    label: '口径',
    options: () => entries('普查口径情况'),
    changed(found) {
      if (differs(found.caliberCondition)) found.surveyCaliber = entry('水表口径', USUAL_CALIBER)
    },
  },
  {
    kind: 'choice',
    name: 'surveyCaliber',
    label: '普查口径',
    options: () => entries('水表口径'),
    shown: ({ caliberCondition }) => differs(caliberCondition),
  },
  {
    kind: 'number',
    name: 'surveyReading',
    label: '水表行至',
    placeholder: text(task.thisTo),
    changed(found) {
      if (!isBelow(found.surveyReading, task)) {
        if (found.oddByItself)
          found.runCondition = found.runCondition.filter((each) => !isOdd(each))
        found.oddByItself = false
        return
      }
      toast('这样普查员会去拍模块号，一般这个会传错水量', { duration: 4000 })
      const odd = entry('运行情况', ODD)
      if (!odd || found.runCondition.some(isOdd)) return
      found.runCondition.push(odd)
      found.oddByItself = true
    },
  },
  { kind: 'text', name: 'surveyLocation', label: '水表位置', placeholder: '请输入水表位置' },
  {
    kind: 'text',
    name: 'meterBoxNo',
    label: '表箱号',
    clean: (typed) => typed.replace(/\s/g, ''),
  },
  {
    kind: 'choices',
    name: 'runCondition',
    label: '运行情况',
    options: () => entries('运行情况'),
    changed(found) {
      if (!found.runCondition.some(isOdd)) found.oddByItself = false
    },
  },
  choice('waterStatus', '用水状态', '用水状态'),
  choice('isConnect', '水表连接表后管', '汉字是否'),
  choice('hangMethod', '挂表方式', '普查挂表方式'),
  choice('secondSupply', '二次供水', '二次加压'),
  {
    kind: 'longText',
    name: 'surveyAddress',
    label: '普查地址',
    placeholder: '请输入普查地址',
    aid: place.aid,
  },
  {
    name: 'photoFile',
    label: '表情况（必填，至少两张）',
    opensCard: true,
    ...photos(task, 'pc1'),
    changed: place.photographed,
  },
  { name: 'otherPhotoFile', label: '其他情况：', ...photos(task, 'pc2') },
  { kind: 'longText', name: 'remark', label: '备注', opensCard: true },
]

const isThere = (at: Check<Found>['at']): Check<Found> => ({ at, text: '请填写完整信息' })

const checks = (task: Task, place: Place) =>
  [
    ...(
      [
        'surveyAddress',
        'meterCondition',
        'caliberCondition',
        'secondSupply',
        'hangMethod',
        'waterStatus',
      ] as const
    ).map(isThere),
    place.isThere,
    ask(),
    { at: 'meterBoxNo', text: '表箱号为空' },
    { at: 'surveyReading', text: '水表行至为空' },
    {
      at: 'meterBoxNo',
      text: '表箱号请以数字或字母结尾',
      wrong: ({ meterBoxNo }) => meterBoxNo.endsWith('-'),
    },
    { at: 'runCondition', text: '请选择运行情况' },
    {
      at: 'photoFile',
      text: '请选择上传至少两张图片',
      wrong: ({ photoFile }) => photoFile.length < LEAST_PHOTOS,
    },
    {
      at: 'surveyMeterNo',
      text: '请正确填写普查表身号',
      wrong: (found) =>
        isOnFile(found, task) ? differs(found.meterCondition) : agrees(found.meterCondition),
    },
    {
      at: 'surveyCaliber',
      text: '请正确填写普查口径',
      when: ({ caliberCondition }) => differs(caliberCondition),
      wrong: ({ surveyCaliber }) => (code(surveyCaliber) || USUAL_CALIBER) === text(task.caliber),
    },
  ] satisfies Form<Found>['actions'][number]['before']

/** Without what only the form itself has to remember. */
const withoutNotes = ({
  oddByItself: _,
  differsByItself: __,
  hidesMeterNo: ___,
  ...found
}: WithPlace<Found>) => found

/** What was found at a customer's. One whom the server has already is only shown. */
export function capture(task: Task): Form<Found> {
  const { id, clientId, meterNo, isupload } = task
  const isSent = flag(task.isupload)
  const place = surveyPlace(task)

  async function keep(answers: WithPlace<Found>, state: Partial<Task> = {}) {
    const found = withoutNotes(answers)
    const { caliberCondition, surveyCaliber, surveyMeterNo, surveyReading } = found
    await keepInRow(
      'tb_task_pc',
      { id, clientId, meterNo, isupload },
      {
        ...codes(found),
        surveyCaliber: differs(caliberCondition)
          ? code(surveyCaliber) || USUAL_CALIBER
          : text(task.caliber),
        surveyMeterNo: surveyMeterNo || text(task.meterNo),
        surveyReading: surveyReading || text(task.thisTo),
        isread: surveyReading ? 1 : 0,
        ...state,
      },
    )
  }

  return {
    id: taskKey('tb_task_pc', task),
    values: firstAnswers(task),
    follows: async () => (isSent ? undefined : place.find()),
    fields: fields(task, place).map((field) => ({ ...field, locked: () => isSent })),
    actions: isSent
      ? []
      : [
          {
            text: '暂存',
            async run(found) {
              await keep(place.given(found))
              return '暂存成功'
            },
            after: stay,
          },
          {
            text: '提交',
            before: checks(task, place),
            async run(found) {
              await keep(place.whole(found), justDone)
              return networkType() === 'none'
                ? '已保存在手机上，联网后请在“普查上传”中上传'
                : '上传成功'
            },
          },
        ],
  }
}
