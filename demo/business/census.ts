import { Router } from 'express'
import { censusTaskColumns } from '../../src/common/sqllite_utils/schema/downloadColumns'
import { mis } from '../strict'
import { utility, type Customer } from '../utility'
import { monthsAgo } from '../utility/calendar'
import { identity, reader } from './identity'

/** The census: who lives where, and with which meter. */
const router = Router()
export default router

router.post(
  '/api/v1/survey/down',
  mis(
    (call) => {
      const { userno, name, mobile } = reader(call, call.body.userNo)
      const surveyor = { copyUserName: name, copyUserMobile: mobile }
      return utility(call.world)
        .customersOf(userno)
        .filter((customer) => Number(customer.copyNo) % 40 === 20)
        .map((customer, index) => surveyTask(customer, index, surveyor))
    },
    { encoding: 'json', fields: identity },
  ),
)
type SurveyTask = Record<(typeof censusTaskColumns)[number], string | number | null>

function surveyTask(
  customer: Customer,
  index: number,
  surveyor: Pick<SurveyTask, 'copyUserName' | 'copyUserMobile'>,
): SurveyTask {
  const known = Object.fromEntries(
    censusTaskColumns.map((column) => [column, customer[column as keyof Customer] ?? null]),
  ) as SurveyTask
  return {
    ...known,
    ...surveyor,
    id: 90001 + index,
    areaName: customer.cbyf,
    caliber: customer.cliber,
    clientAddress: customer.address,
    meterAddress: customer.sbwz,
    waterStatus: customer.waterState,
    sealNo: customer.qfh,
    thisTo: customer.preTo,
    planDate: monthsAgo(0, 28),
    assignDate: monthsAgo(0, 1),
    businessOffice: '城东营业所',
    remoteMode: '1',
    models: '1',
    surveyType: index % 5 ? '1' : '3',
    backReason: index % 5 ? null : '照片不清，请重新普查',
    status: 1,
    finished: 0,
    isupload: 0,
  }
}
