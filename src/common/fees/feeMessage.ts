import { company } from '@/config/company'
import type { SqlValue } from '@/platform/database'
import { toast } from '@/platform/dialogs'
import { composeSms } from '@/platform/phone'
import { storedText } from '@/platform/storage'
import { flag, text } from '@/common/stored'

type Column =
  | 'mobileNo'
  | 'linkPhone'
  | 'clientName'
  | 'clientId'
  | 'address'
  | 'waterState'
  | 'waterPrice'
  | 'finished'
  | 'thisTO'
  | 'byyl'

/** The customer on the screen, with what the reader has typed so far. */
export interface FeeMessageOf {
  item: Partial<Record<Column, SqlValue>>
  thisTO: string | number
  usedWater: string | number
  thisCopyDate: string
}

/** The message that tells a customer his reading. Without a phone number there is none. */
export function feeMessage({ item, thisTO, usedWater, thisCopyDate }: FeeMessageOf) {
  const number = text(item.mobileNo) || text(item.linkPhone)
  if (!number) return undefined
  const saved = flag(item.finished)
  const [reading, usage] = saved ? [item.thisTO, item.byyl] : [thisTO, usedWater]
  const { smsName, hotline } = company
  const body = [
    `\t\t${smsName}\r\n`,
    '\t\t水费缴纳通知单\r\n',
    `户 名:${text(item.clientName)}\r\n`,
    `户 号:${text(item.clientId)}\r\n`,
    `地 址:${text(item.address)}\r\n\n`,
    `\t抄 见 度:${text(reading)}\r\n`,
    `用水状态:${text(item.waterState)}\r\n`,
    `实用水量:${text(usage)}\r\n`,
    `水费单价:${text(item.waterPrice)} 元/吨\r\n\n`,
    `\t抄表员:${storedText('userno')}\r\n`,
    `抄表日期: ${thisCopyDate}\r\n\n`,
    `\t供水热线:${hotline}\r\n`,
    '温馨提示：请您在每期接单后15内之内缴费，如逾期不交，每过一日加收千分之三的违约金。',
    `未接到缴费通知单的客户，请及时拨打水务服务热线(TEL:${hotline}),查询缴费时间和金额。\r`,
  ].join('')
  return { number, body }
}

/** Hands the message to the phone, for the reader to send. */
export function sendFeeMessage(of?: FeeMessageOf): void {
  const message = of && feeMessage(of)
  if (message) composeSms(message.number, message.body)
  else toast('没有检测到联系方式', { duration: 1000 })
}
