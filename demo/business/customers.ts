import { Router } from 'express'
import type { ClientInfo, CopyRecord, EarlierSurvey, ReplacedMeter } from '../../src/api/customers'
import { pick } from '../../src/common/sqllite_utils/schema/pick'
import { mis, Refusal, type Call } from '../strict'
import { changeMeter, utility, type Customer } from '../utility'
import type { World } from '../world'
import { billsOf } from '../utility/bills'
import { coded, entryOf } from '../utility/dictionary'
import { feeOf } from '../utility/fees'
import { customerOf, identity, pageOf, reader } from './identity'
import { picturesOf } from './pictures'
import { update } from '../update'

/** What a field change may name, and where it lands: some go to the customer's card only. */
const changeable: Record<string, keyof Customer | undefined> = {
  户名: 'clientName',
  地址: 'address',
  水表位置: 'sbwz',
  联系电话: 'mobileNo',
  手机号码: 'mobileNo',
  备注: 'memoInfo',
  安装方式: undefined,
  身份证: undefined,
  营业执照: undefined,
  护照: undefined,
  机构代码证: undefined,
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
/** By what customers are searched: whole numbers, or a part of a name, an address or a meter's number. */
const fits: Record<string, (customer: Customer, wanted: string) => boolean> = {
  clientId: (one, wanted) => one.clientId === wanted,
  sheetNo: (one, wanted) => one.sheetNo === wanted,
  phoneNumber: (one, wanted) => [one.mobileNo, one.linkPhone].includes(wanted),
  meterNumber: (one, wanted) => [one.meterNumber, one.qfh, one.copyMeterId].includes(wanted),
  clientName: (one, wanted) => String(one.clientName).includes(wanted),
  address: (one, wanted) => String(one.address).includes(wanted),
  meterNo: (one, wanted) => String(one.meterNo).includes(wanted),
  cardType: (one, wanted) => userTypeOf(one) === wanted,
  villageNo: (one, wanted) => wasSurveyed(one) === wanted,
}

/** The customers whom a request is about. */
function wanted({ world, body }: Call): Customer[] {
  const { concentratorNo, meterNumber, ...asked } = body
  if (concentratorNo) {
    const order = utility(world).customersIn(asked.sheetNo)
    const at = order.findIndex(({ copyNo }) => String(copyNo) === String(meterNumber))
    return [order[Number(concentratorNo) === 1 ? at - 1 : at + 1]].filter(Boolean)
  }
  const keys = Object.entries({ ...asked, meterNumber }).filter(([key, text]) => fits[key] && text)
  if (!keys.length) throw new Refusal('请输入查询条件')
  return utility(world)
    .everybody()
    .filter((one) => keys.every(([key, text]) => fits[key](one, text)))
}

router.post(
  '/userInfo/getClientInfos',
  mis(
    (call) => {
      const { userNo, page, pageNum } = call.body
      if (userNo !== undefined) reader(call, userNo)
      const found = wanted(call)
      const shown = pageNum ? pageOf(found, page, pageNum) : found.slice(0, 200)
      shown.forEach(changedThisMorning)
      return shown.map(card)
    },
    {
      encoding: 'json',
      fields: {
        // Some screens spell it so and ask for a page, others neither.
        appID: 'uuid?',
        appId: 'uuid?',
        ltdNo: 'text',
        userNo: 'filled?',
        isSplit: 'number?',
        page: 'number?',
        pageNum: 'number?',
        concentratorNo: 'number?',
        ...Object.fromEntries(Object.keys(fits).map((key) => [key, 'filled?' as const])),
      },
    },
  ),
)

const ofCustomer = { ...identity, clientId: 'filled' } as const

router.post(
  '/copy/getCopyRecord',
  mis(
    (call) => {
      reader(call, call.body.userNo)
      return billsOf(customerOf(call, call.body.clientId))
        .slice(0, 12)
        .map(({ feeDate, preTo, thisTo, usage }): CopyRecord => ({
          thisCopyDate: `${feeDate} 09:20:00`,
          prevTo: preTo,
          thisTo,
          waterNum: usage,
          waterState: '正常',
        }))
    },
    { encoding: 'json', fields: ofCustomer },
  ),
)
router.post(
  '/copy/getBackMeterByclientId',
  mis(
    (call) => {
      reader(call, call.body.userNo)
      const { ztrq, meterNo, newTo, oldTo } = customerOf(call, call.body.clientId)
      if (!ztrq) return []
      const change: ReplacedMeter = {
        backDate: `${ztrq} 10:30:00`,
        meterNo,
        newTo,
        oldTo,
        chgangeUser: '马志强',
      }
      return [change]
    },
    { encoding: 'json', fields: ofCustomer },
  ),
)
router.post(
  '/copy/updCopyDataTc',
  mis(
    (call) => {
      reader(call, call.body.userNo)
      const customer = customerOf(call, call.body.clientId)
      if (Number(call.body.thisTo) < Number(customer.thisTO ?? customer.preTo))
        throw new Refusal('本期行至不能小于上期行至')
      customer.memoInfo = call.body.remark
    },
    {
      encoding: 'json',
      fields: {
        ...ofCustomer,
        thisCopyDate: 'filled',
        thisTo: 'number',
        copyId: 'number',
        suppwater: 'number',
        waterState: 'filled',
        remark: 'text',
        basepriceidtype: 'number',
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
      update(customer, { meterNo, cliber: caliber })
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
type Survey = Record<string, string>
const surveys = (world: World) => world.part('meter surveys', () => [] as Survey[])

const surveyed =
  `clientId oldMeterNo oldCaliber oldMeterType meterNo caliberState caliber meterState
  address phone putMeterWay otherProblem waterType meterType sealNo gpspoint remark`.split(/\s+/)
const surveyedByOne = `difArea meterAddress waterState factory installDate thisTo violationsWater
  waterQualityProblem waterPressure totalBrake pushOverValve meterWellType boxNumber sealState
  meterWellCondition photoAddr areaLevel partiTionName thirdZone`.split(/\s+/)

router.post(
  '/meterService/meterSurvey',
  mis(
    (call) => {
      reader(call, call.body.userNo)
      customerOf(call, call.body.clientId)
      surveys(call.world).unshift(call.body)
    },
    {
      encoding: 'json',
      fields: {
        ...identity,
        ...Object.fromEntries(surveyed.map((name) => [name, 'text' as const])),
        ...Object.fromEntries(surveyedByOne.map((name) => [name, 'text?' as const])),
      },
    },
  ),
)
router.post(
  '/meterService/getMeterSurvey',
  mis(
    (call) => {
      const { clientId, clientName, address, meterNo, qfh } = customerOf(call, call.body.clientId)
      const made = surveys(call.world)
        .filter((survey) => survey.clientId === clientId)
        .map((survey) => [survey.address, survey.meterNo, survey.sealNo])
      const all = [...made, [address, meterNo, qfh]]
      return JSON.stringify(
        all.map(([address, meterno, sealno]): EarlierSurvey => ({
          cardname: String(clientName),
          address: String(address),
          meterno: String(meterno),
          sealno: String(sealno),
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

const codeIn = (value: unknown) => String(value).split(':')[0]

const userTypeOf = ({ waterType }: Customer) => (codeIn(waterType).startsWith('C01') ? '1' : '2')
const wasSurveyed = ({ copyNo }: Customer) => (Number(copyNo) % 3 ? '0' : '1')

/** All that the server tells of a customer, his coded values as bare codes. */
function card(customer: Customer): ClientInfo {
  const [lastBill] = billsOf(customer)
  const files = Number(customer.copyNo) % 4 === 1 ? picturesOf(customer, 3) : []
  const average = Number(customer.avgwaterNum)
  const told: ClientInfo = {
    userState: codeIn(customer.userState),
    waterState: codeIn(customer.waterState),
    waterType: codeIn(customer.waterType),
    meterType: customer.meterType,
    userType: userTypeOf(customer),
    issurvey: wasSurveyed(customer),
    cliber: entryOf('caliber', customer.cliber)?.pav ?? customer.cliber,
    hostPhone: customer.mobileNo,
    meterAddress: customer.sbwz,
    sealNo: customer.qfh,
    gpspoint: customer.basicgpspoint,
    thisCopyDate: customer.finished === 1 ? lastBill.feeDate : '',
    thisTo: customer.thisTO ?? customer.preTo,
    currentWater: customer.byyl,
    avgwaterNum: average,
    qsqsl: average * 3,
    qsqje: feeOf(customer, average * 3),
    sfjf: '4',
    damagesMoney: (Number(customer.arrearsMoney) * 0.01).toFixed(2),
    certificateno: Number(customer.copyNo) % 2 ? '' : '320102198006150018',
    fileNames: files.map((_, index) => `过户申请${index + 1}.jpg`).join(','),
    fileIds: files.join(','),
    changWaterDate: customer.ztrq,
    dxhm: customer.linkPhone,
    isupload: customer.finished,
  }
  return {
    ...pick(customer, ['clientId', 'clientName', 'address', 'mobileNo', 'balance', 'arrearsMoney']),
    ...pick(customer, ['meterNo', 'oldTo', 'newTo', 'changewater', 'arrearsNum', 'waterPrice']),
    ...pick(customer, ['meterNumber', 'copyMeterId', 'sheetNo', 'sheetName', 'copyNo', 'copyUser']),
    ...pick(customer, ['linkPhone', 'maxRead', 'copyId', 'memoInfo', 'preTo', 'preCopyDate']),
    ...told,
  }
}
