import type { StoredValue } from '@/common/stored'
import { showTime } from '@/common/util'
import { settings } from '@/config/settings'
import { RequestFailed } from '@/http/failure'
import { httpUtil } from '@/http/httpUtil'
import { bodyOf, isOk, type Agreed, type MisReply } from '@/http/mis'
import { absoluteUrl } from '@/platform/http'
import { storedText } from '@/platform/storage'

/** What the platform knows of a meter, beside the commands that its valve got. */
export interface RemoteMeter extends MisReply<ValveCommand[]> {
  clientName?: StoredValue
  onlineTime?: StoredValue
  factoryName?: StoredValue
  csq?: StoredValue
  voltage?: StoredValue
  magnetic?: StoredValue
  lowvoltage1?: StoredValue
  lowvoltage2?: StoredValue
  reflux?: StoredValue
  meterNo?: StoredValue
  imei?: StoredValue
  imsi?: StoredValue
  signStatus?: StoredValue
  operator?: StoredValue
}

export interface ValveCommand {
  cmd_status?: StoredValue
  operator_desc?: StoredValue
  operator_time?: StoredValue
}

/** The reading with which a day ended. */
export interface DayReading {
  freeze_date?: StoredValue
  meter_id?: StoredValue
  factory_name?: StoredValue
  addr?: StoredValue
  meter_no?: StoredValue
  meter_num?: StoredValue
}

/** Rejects with the platform's words when it refuses. It knows a meter by the customer's number. */
async function ask<Reply extends MisReply>(
  method: string,
  cardNo: string,
  { operator, ...more }: { operator?: '1' | '-1'; [member: string]: string | undefined } = {},
): Promise<Agreed<Reply>> {
  const { url, appId } = settings.remoteMeters
  const address = `${absoluteUrl(url)}Corvanet/device/netmetercmd.action?method=${method}`
  const asked = { operator, requestTime: showTime(), userNo: storedText('userno'), appId, cardNo }
  // It is a server of others: the login is none of its business.
  const stranger = { anonymous: true }
  const reply = await bodyOf(httpUtil.put<Reply>(address, { ...asked, ...more }, stranger, 1))
  if (isOk(reply) && reply.msg === 'SUCCESS') return reply
  throw new RequestFailed({ data: reply })
}

/** "1" opens the valve of a customer's meter, "-1" closes it. */
export const operateValue = (cardNo: string, operator: '1' | '-1') =>
  ask('operateValue', cardNo, { operator, userName: storedText('username') })

export const getOperateLog = (cardNo: string) => ask<RemoteMeter>('getOperateLog', cardNo)

export const getDayDataLog = (cardNo: string, endDate: string, startDate: string) =>
  ask<MisReply<DayReading[]>>('getDayDataLog', cardNo, { endDate, startDate })
