import { Router } from 'express'
import { pick } from '../../src/common/sqllite_utils/schema/pick'
import { mis, Refusal } from '../strict'
import { changeMeter, utility, type Customer } from '../utility'
import { coded, entryOf } from '../utility/dictionary'
import { customerOf, identity, reader } from './identity'

/** What a field change may name, and where it lands: some go to the customer's card only. */
const changeable: Record<string, keyof Customer | undefined> = {
  户名: 'clientName',
  地址: 'address',
  水表位置: 'sbwz',
  联系电话: 'mobileNo',
  手机号码: 'mobileNo',
  电话号码: 'linkPhone',
  短信号码: 'linkPhone',
  用水状态: 'waterState',
  gpspoint: 'basicgpspoint',
  表身号: 'meterNo',
  水表性质: undefined,
  表位: undefined,
  井位: undefined,
  强制基价: undefined,
}

/** A customer's card, read and changed from the field; the meters around his. */
const router = Router()
export default router

router.post(
  '/userInfo/updClientInfo',
  mis(
    (call) => {
      const { userNo, clientId, fieldName, newValue } = call.body
      reader(call, userNo)
      const customer = customerOf(call, clientId)
      if (!(fieldName in changeable)) throw new Refusal(`字段 ${fieldName} 不允许修改`)
      const column = changeable[fieldName]
      if (column) customer[column] = storedValue(column, String(newValue))
    },
    {
      encoding: 'json',
      fields: {
        ...identity,
        clientId: 'filled',
        fieldName: 'filled',
        oldValue: 'text?',
        newValue: 'text',
        basicgpspoint: 'text?',
      },
    },
  ),
)
router.post(
  '/userInfo/getClientInfos',
  mis(
    (call) => {
      reader(call, call.body.userNo)
      const customer = customerOf(call, call.body.clientId)
      changedThisMorning(customer)
      return [card(customer)]
    },
    {
      encoding: 'json',
      fields: {
        // Some screens spell it so and ask for a page, others neither.
        appID: 'uuid?',
        appId: 'uuid?',
        ltdNo: 'text',
        userNo: 'filled',
        isSplit: 'number?',
        page: 'number?',
        pageNum: 'number?',
        clientId: 'filled',
      },
    },
  ),
)
router.post(
  '/AppManage/updateMeterno',
  mis(
    (call) => {
      const { cardNo, meterNo, oldMeterNo, caliber } = call.body
      const { userno } = reader(call, cardNo)
      const customer = utility(call.world)
        .customersOf(userno)
        .find((one) => String(one.meterNo) === oldMeterNo)
      if (!customer) throw new Refusal(`表身号 ${oldMeterNo} 不存在`)
      if (!entryOf('caliber', caliber)) throw new Refusal(`水表口径 ${caliber} 不存在`)
      Object.assign(customer, { meterNo, cliber: caliber })
    },
    {
      encoding: 'json',
      fields: {
        cardNo: 'filled',
        ltdno: 'text',
        meterNo: 'filled',
        oldMeterNo: 'filled',
        caliber: 'filled',
        factory: 'text',
        metertype: 'text',
        model: 'text',
        sealno: 'text',
      },
    },
  ),
)
router.post(
  '/meterService/getMeterSurvey',
  mis(
    (call) => {
      const asked = customerOf(call, call.body.clientId)
      const neighbours = utility(call.world)
        .customersIn(String(asked.sheetNo))
        .filter((one) => Math.abs(Number(one.copyNo) - Number(asked.copyNo)) < 2)
      return JSON.stringify(
        neighbours.map(({ clientName, address, meterNo, qfh }) => ({
          cardname: clientName,
          address,
          meterno: meterNo,
          sealno: qfh,
        })),
      )
    },
    { encoding: 'json', fields: { ltdNo: 'text', clientId: 'filled' } },
  ),
)

function storedValue(column: keyof Customer, value: string): string {
  if (column === 'waterState') {
    const entry = entryOf('waterstatus', value)
    if (!entry) throw new Refusal(`用水状态 ${value} 不存在`)
    return coded('waterstatus', entry.pam)
  }
  if (column === 'sbwz') return entryOf('cardlocation', value)?.pav ?? value
  return value
}

/** One customer in sixty got a new meter after the reader had loaded his book: a refresh tells. */
function changedThisMorning(customer: Customer): void {
  const due = Number(customer.copyNo) % 60 === 8 && customer.finished === 0
  if (due && !String(customer.userState).includes('换表')) changeMeter(customer, 6)
}

function card(customer: Customer) {
  return {
    ...pick(customer, ['clientId', 'clientName', 'address', 'mobileNo', 'balance', 'arrearsMoney']),
    ...pick(customer, ['meterNo', 'oldTo', 'newTo', 'changewater']),
    userState: String(customer.userState).split(':')[0],
    changWaterDate: customer.ztrq,
    dxhm: customer.linkPhone,
    isupload: customer.finished,
  }
}
