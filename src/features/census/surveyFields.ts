import { photographed } from '@/common/photos'
import { flag, text } from '@/common/stored'
import { scanned, type Field } from '@/engines/forms'
import { recordedPhotos } from '@/engines/photos'
import { toast } from '@/platform/dialogs'
import {
  agrees,
  differs,
  isBelow,
  isOdd,
  isOnFile,
  ODD,
  USUAL_CALIBER,
  type Found,
  type Task,
} from './surveyFindings'
import { entries, entry } from './surveyAnswers'
import type { Place } from './surveyPlace'

/** Without them no survey is complete. */
export const LEAST_PHOTOS = 2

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
  album: recordedPhotos({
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

export const fields = (task: Task, place: Place): Field<Found>[] => [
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
