import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { flag, text } from '@/common/stored'
import { justDone, ownTasks, taskKey } from '@/common/tasks'
import { ask, code, codes, keepInRow, stay, type Check, type Form } from '@/engines/forms'
import {
  agrees,
  differs,
  firstAnswers,
  isOnFile,
  USUAL_CALIBER,
  type Found,
  type Task,
} from './surveyFindings'
import { fields, LEAST_PHOTOS } from './surveyFields'
import { surveyPlace, type Place, type WithPlace } from './surveyPlace'

/** What a list hands over. A customer may have several surveys; where the server gave no id, the meter tells. */
export type SurveyQuery = Partial<Record<'clientId' | 'id' | 'meterNo', string>>

export async function taskOf({ clientId, id, meterNo }: SurveyQuery): Promise<Task | undefined> {
  const own = ownTasks('tb_task_pc')
  const sql = `select * from tb_task_pc where clientId = ? and ${own.sql}
    order by cast(id as text) is ? desc, meterNo is ? desc, isupload limit 1`
  const values = [text(clientId), ...own.values, text(id), text(meterNo)]
  return (await selectSql<Task>(sql, 'smartphone', values))[0]
}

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
        ...place.note(),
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
              return '已保存，请在“普查上传”中上传'
            },
          },
        ],
  }
}
