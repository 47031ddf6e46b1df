import { NOTHING_FOUND } from '@/engines/lists'
import { ref } from 'vue'
import { getAccount, getClientInfos, type ClientInfo } from '@/api/customers'
import { uploadOpenMeterInfo, uploadStopMeterInfo, type SupplyTask } from '@/api/waterSupply'
import { dictionary, optionsOf } from '@/common/dictionary'
import { SUPPLY_TASK } from '@/common/openedTasks'
import { listFrom, number, text } from '@/common/stored'
import { showTimeYMD1 } from '@/common/util'
import { ask, codes, type Field, type Form, type Option } from '@/engines/forms'
import { businessPhotos, type Photo } from '@/engines/photos'
import { URL_BASE } from '@/http/httpUtil'
import { accepted } from '@/http/mis'
import { alert, toast } from '@/platform/dialogs'
import { storage, storedText } from '@/platform/storage'
import { words } from './words'

/** The task that was tapped last. */
export const openSupplyTask = () => storage.get<SupplyTask>(SUPPLY_TASK)

export const ways = () => optionsOf(dictionary.caption('停水方式'))
const reasons = () => optionsOf(dictionary.caption('停水原因'))
export const optionNamed = (options: readonly Option[], name: string) =>
  options.find(({ text }) => text === name)

const headOf = (task: SupplyTask) => ({
  clientId: task.户号,
  clientName: task.户名,
  address: task.地址,
})

const line = (label: string, value: unknown) =>
  ({ kind: 'line', label, text: () => text(value) }) satisfies Field<object>

/** Without a number the server says 空. */
const phoneOf = ({ 手机号码 }: SupplyTask) => (手机号码 === '空' ? '' : 手机号码)

/** The whole number at the beginning of a reading; none where there is none. */
const whole = (reading: unknown) => /^\s*[+-]?\d+/.exec(text(reading))?.[0]

export function isBelow(reading: unknown, earlier: unknown): boolean {
  const [now, before] = [whole(reading), whole(earlier)]
  return now !== undefined && before !== undefined && Number(now) < Number(before)
}

/** Some utilities stop nobody's water who owes nothing. */
async function stillOwes({ 户号 }: SupplyTask): Promise<boolean> {
  const [customer] = listFrom<ClientInfo>((await accepted(getAccount(户号))).data)
  if (!customer) toast(NOTHING_FOUND)
  else if (number(customer.arrearsMoney) > 0) return true
  else await alert({ title: '提示', content: '该用户费用已缴清,请联系管理员处理工单!' })
  return false
}

interface Stop {
  stopReason?: Option
  stopWay?: Option
  meterBottom: string
  stopTime: string
  meterPhotoAddr: Photo[]
}

/** Water that has been stopped. */
export function stopReport(): Form<Stop> | undefined {
  const task = openSupplyTask()
  if (!task) return undefined
  const owed = ref('')
  getClientInfos(task.户号, { isSplit: 1 }).then(
    ({ data }) => (owed.value = text(data?.[0]?.arrearsMoney)),
    () => {}, // The form goes without it.
  )
  return {
    id: `stop ${task.停水id}`,
    customer: headOf(task),
    values: {
      stopReason: optionNamed(reasons(), '欠费停水'),
      stopWay: optionNamed(ways(), '关阀'),
      meterBottom: text(task.本期行至),
      stopTime: showTimeYMD1(),
      meterPhotoAddr: [],
    },
    fields: [
      line('口径：', dictionary.name('caliber', task.口径)),
      line('表身号：', task.表身号),
      { kind: 'line', label: '欠费金额：', text: () => owed.value },
      line('本期行至：', task.上期行至),
      line('手机号码：', phoneOf(task)),
      { kind: 'choice', name: 'stopReason', label: '停水原因：', options: reasons },
      { kind: 'choice', name: 'stopWay', label: '停水方式：', options: ways },
      { kind: 'number', name: 'meterBottom', label: '水表底度：' },
      { kind: 'date', name: 'stopTime', label: '停水时间：', marked: true, years: [60, 1] },
      {
        kind: 'photos',
        name: 'meterPhotoAddr',
        label: '图片：',
        marked: true,
        album: businessPhotos(null, URL_BASE),
        max: 9,
        whenFull: 'clear and pick',
      },
    ],
    actions: [
      {
        text: '数据提交',
        before: [
          () => !words.onlyDebtors || stillOwes(task),
          {
            at: 'meterBottom',
            text: '拆表底度不能小于上期行至',
            wrong: ({ meterBottom }) => isBelow(meterBottom, task.上期行至),
          },
          { at: 'stopWay', text: '请录入停水方式!' },
          ask(),
        ],
        async run(answers) {
          const report = {
            meterReader: storedText('userno'),
            timestamp: '',
            stopId: task.停水id,
            cardNo: task.户号,
            ...codes(answers),
          }
          return text((await accepted(uploadStopMeterInfo(report))).msg)
        },
      },
    ],
  }
}

/** Water that runs again. */
export function restoreReport(): Form<{ openTime: string }> | undefined {
  const task = openSupplyTask()
  if (!task) return undefined
  return {
    id: `restore ${task.复水id}`,
    customer: headOf(task),
    values: { openTime: showTimeYMD1() },
    fields: [
      line('口径：', dictionary.name('caliber', task.口径)),
      line('表身号：', task.表身号),
      line('本期行至：', task.本期行至),
      line('手机号码：', phoneOf(task)),
      { kind: 'date', name: 'openTime', label: '复水时间：', marked: true, years: [60, 1] },
    ],
    actions: [
      {
        text: '数据提交',
        before: [ask()],
        async run({ openTime }) {
          const report = {
            timestamp: '',
            openReason: '',
            openId: task.复水id,
            cardNo: task.户号,
            meterReader: storedText('userno'),
            openTime,
          } as const
          return text((await accepted(uploadOpenMeterInfo(report))).msg)
        },
      },
    ],
  }
}
