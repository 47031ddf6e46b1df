import type { TableRow } from '@/common/sqllite_utils/schema'
import { flag, number, text } from '@/common/stored'
import type { Option } from '@/engines/forms'
import type { Photo } from '@/engines/photos'
import { answer, answers, entry } from './surveyAnswers'
import type { Placed } from './surveyPosition'

export type Task = TableRow<'tb_task_pc'>

/** What a census taker finds, by the columns that keep it. */
export interface Found extends Placed {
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

export const USUAL_CALIBER = '50'
export const agrees = (condition?: Option) => condition?.text === '相符'
export const differs = (condition?: Option) => condition?.text === '不相符'

export const isOnFile = ({ surveyMeterNo }: Found, { meterNo }: Task) =>
  ['', text(meterNo)].includes(surveyMeterNo)

export const ODD = '水量异常'
export const isOdd = ({ value }: Option) => value === entry('运行情况', ODD)?.value
export const isBelow = (reading: unknown, task: Task) =>
  text(reading) !== '' && number(reading) < number(task.thisTo)

/** The office has sent it back, and nobody has saved it since. */
const isReturned = ({ status, hangMethod }: Task) => text(status) === '4' && !text(hangMethod)

/** Saved without a reading, a survey holds the previous one. Rows of earlier versions don't tell, and count as unread. */
function readSoFar(task: Task): string {
  const { surveyReading, thisTo, finished, isread } = task
  const isRead = flag(finished) || (isread === null ? isReturned(task) : flag(isread))
  return isRead || text(surveyReading) !== text(thisTo) ? text(surveyReading) : ''
}

export const firstAnswers = (task: Task): Found => ({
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
