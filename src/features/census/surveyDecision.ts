import { decideSurvey, type Survey } from '@/api/census'
import { text } from '@/common/stored'
import { code, type Action, type Form, type Option } from '@/engines/forms'
import type { ReadOnlyField, Line } from '@/engines/records'
import { accepted } from '@/http/mis'
import { confirm } from '@/platform/dialogs'
import { entries, meaning } from './surveyAnswers'

const coded = (label: string, member: keyof Survey, caption: string): ReadOnlyField<Survey> => ({
  label,
  shows: (survey) => meaning(caption, survey[member]),
})

/** Nobody may decide about it. */
const isOnlyShown = ({ isCheck }: Survey) => text(isCheck) === '0'

/** What a census taker found, as the auditor reads it. */
export const foundLines: Line<Survey>[] = [
  coded('表身号', 'meterCondition', '表身号情况'),
  { label: '普查表身号', shows: 'surveyMeterNo' },
  coded('口径', 'caliberCondition', '普查口径情况'),
  {
    ...coded('普查口径', 'surveyCaliber', '水表口径'),
    only: ({ caliberCondition }) => meaning('普查口径情况', caliberCondition) === '不相符',
  },
  { label: '水表行至', shows: 'surveyReading', strong: true },
  { label: '水表位置', shows: 'surveyLocation' },
  {
    label: '运行情况',
    shows: ({ runCondition }) =>
      text(runCondition)
        .split(',')
        .map((code) => meaning('运行情况', code))
        .join('，'),
  },
  coded('用水状态', 'waterStatus', '用水状态'),
  coded('水表连接表后管', 'isConnect', '汉字是否'),
  coded('挂表方式', 'hangMethod', '普查挂表方式'),
  coded('二次供水', 'secondSupply', '二次加压'),
  { label: '普查地址', shows: 'surveyAddress' },
  // Who decides finds it in the form, where he may change it.
  { label: '备注', shows: 'remark', only: isOnlyShown },
]

interface Decision {
  reason?: Option
  remark: string
}

/** An auditor's decision about a survey. */
export function decision(survey: Survey): Form<Decision> {
  const reject: Action<Decision> = {
    text: '驳回',
    before: [
      { at: 'reason', text: '请选择驳回原因' },
      { at: 'remark', text: '请填写备注' },
    ],
    async run({ reason, remark }) {
      await accepted(decideSurvey(survey.id, remark, { result: 4, calcReson: code(reason) }))
      return ''
    },
  }
  const agree: Action<Decision> = {
    text: '同意',
    before: [
      async (decided) => {
        if (!decided.reason) return true
        if (await confirm({ title: '提示', content: '驳回原因是否至空' }))
          decided.reason = undefined
        return false
      },
    ],
    async run({ remark }) {
      await accepted(decideSurvey(survey.id, remark, { result: 3 }))
      return ''
    },
  }
  return {
    id: `audit ${text(survey.id)} ${text(survey.clientId)}`,
    values: { reason: undefined, remark: text(survey.remark) },
    // Only who rejects needs them.
    fields: isOnlyShown(survey)
      ? []
      : [
          {
            kind: 'choice',
            name: 'reason',
            label: '驳回原因：',
            marked: false,
            options: () => entries('驳回原因'),
          },
          { kind: 'longText', name: 'remark', label: '备注', marked: false },
        ],
    actions: isOnlyShown(survey) ? [] : [reject, agree],
  }
}
