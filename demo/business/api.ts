/*
 * Builds the router for cycle checks, survey tasks and street names, with the salary routes
 * mounted beside them. Handlers are wrapped in `mis` together with the encoding and fields of
 * their request, and work on the customers of the calling world. A finished check is written back
 * to the customer, while survey tasks are made afresh from customers at each download.
 */
import { Router } from 'express'
import { censusTaskColumns } from '../../src/common/sqllite_utils/schema/downloadColumns'
import type { Fields } from '../fields'
import { mis } from '../strict'
import { utility, type Customer } from '../utility'
import { monthsAgo } from '../utility/calendar'
import { customerOf, identity, reader } from './identity'
import { salary } from './salary'

/** A check that was just made names the customer in small letters and has no photo. */
const cycleCheck: Fields = {
  copyId: 'filled',
  clientId: 'filled?',
  clientid: 'filled?',
  cliber: 'text',
  meterNo: 'text',
  factory: 'text',
  meterType: 'text',
  thisTo: 'text',
  cycleDate: 'text',
  PhotoFile: 'text?',
  remark: 'text',
  isupload: 'text',
  finished: 'text',
}

/** `api/…`: the younger services of the business server. */
export function api(): Router {
  const router = Router()
  router.use('/salary', salary())
  router.post(
    '/cycle/uploadCycleData',
    mis<{ clientId?: string; clientid?: string }[]>(
      (call) => {
        // The whole batch is looked up before the first customer is marked, so a lookup that
        // throws leaves none of them changed. The second spelling counts only where the first is
        // missing or null; an empty `clientId` is still the one looked up.
        const checked = call.body.map(({ clientId, clientid }) =>
          customerOf(call, clientId ?? clientid),
        )
        for (const customer of checked) customer.cycleFinish = '2'
      },
      { encoding: 'json', fields: [cycleCheck] },
    ),
  )
  router.post(
    '/v1/survey/down',
    mis(
      (call) => {
        // One customer in forty gets a survey: those whose `copyNo` is 20, 60, 100 and so on. The
        // index passed on counts within this filtered list.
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
  router.post(
    '/address-norm/getAddressNormList',
    mis(
      ({ body }) =>
        ['河东街道', '河西街道', '城北街道'].map((street, index) => ({
          id: index + 1,
          countyName: body.countyName,
          streetName: street,
        })),
      { encoding: 'json', fields: { countyName: 'text' } },
    ),
  )
  return router
}

/**
 * The keys come from the app's own column list, so a field set below that is no column there fails
 * to compile.
 */
type SurveyTask = Record<(typeof censusTaskColumns)[number], string | number | null>

function surveyTask(
  customer: Customer,
  index: number,
  surveyor: Pick<SurveyTask, 'copyUserName' | 'copyUserMobile'>,
): SurveyTask {
  // Takes what the customer has under the same name and null for the rest, so no column is left
  // out of the answer.
  const known = Object.fromEntries(
    censusTaskColumns.map((column) => [column, customer[column as keyof Customer] ?? null]),
  ) as SurveyTask
  // Later entries win, so the renamed and fixed fields have to follow the spreads. Tasks 0, 5 and
  // 10 are of type 3 with a reason for their return; those between are of type 1 with null.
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
