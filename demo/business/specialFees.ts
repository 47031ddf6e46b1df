/*
 * Serves a list of sample requests made from customers whose arrearsNum is above 1. One route
 * filters the list by kind and date, the other removes the request that was decided. Both get the
 * list through world.part, and removal works on the array itself, so a decided request is missing
 * from later answers.
 */
import { Router } from 'express'
import type { SpecialRequest } from '../../src/api/specialFees'
import { mis, Refusal, type Call } from '../strict'
import { utility } from '../utility'
import { monthsAgo } from '../utility/calendar'
import type { World } from '../world'

/** Requests to reckon a customer's charges in another way. A decision takes one off the list. */
const router = Router()
export default router

const reasons = [
  ['1', '表后暗漏，已修复，申请减免漏水部分'],
  ['2', '抄表读数有误，申请按实际水量调整'],
  ['3', '住院期间未能按时缴费，申请减免违约金'],
]

/**
 * Derived from makeRequests, so the type follows whatever that function builds.
 */
type Request = ReturnType<typeof makeRequests>[number]

const makeRequests = (world: World) =>
  utility(world)
    .customersOf('1001')
    .filter(({ arrearsNum }) => Number(arrearsNum) > 1)
    .slice(0, 9)
    .map((customer, index) => {
      // The 3 is the length of reasons and must change with it. Indexes 0, 3 and 6 get dealtype
      // '1'.
      const [dealtype, requestreason] = reasons[index % 3]
      // Index 4 gives requestid 3005 and dealtype '2', with a late fee of 3%: '3.00' for arrears
      // of 100. Index 5 gives dealtype '3' and thus '0.00'.
      return {
        clientid: customer.clientId,
        clientname: customer.clientName,
        clientaddr: customer.address,
        requestid: 3001 + index,
        dealtype,
        requestreason,
        requestman: '1002',
        requestdate: monthsAgo(index % 5, 1),
        requestwater: String(customer.lastWaterNum),
        requestmoney: String(customer.arrearsMoney),
        requestlatefee:
          dealtype === '3' ? '0.00' : (Number(customer.arrearsMoney) * 0.03).toFixed(2),
      } satisfies SpecialRequest
    })

const requests = (world: World): Request[] =>
  world.part('special requests', () => makeRequests(world))

// An empty specialType lets all kinds through, and both end dates are included. Dates are compared
// as text, which is right only while both sides are written as year, month, day with leading
// zeros.
router.post(
  '/fee/specialinfo',
  mis(
    ({ world, body }) =>
      requests(world).filter(
        ({ dealtype, requestdate }) =>
          (!body.specialType || dealtype === body.specialType) &&
          requestdate >= body.requestBeginDate &&
          requestdate <= body.requestEndDate,
      ),
    {
      encoding: 'json',
      fields: {
        appId: 'uuid',
        ltdNo: 'text',
        specialType: 'text',
        requestBeginDate: 'filled',
        requestEndDate: 'filled',
      },
    },
  ),
)

router.post(
  '/fee/dealspecial',
  mis(
    ({ world, body }: Call) => {
      const open = requests(world)
      // Id and customer must both match; the id is compared as text because the list holds it as a
      // number.
      const index = open.findIndex(
        ({ requestid, clientid }) =>
          String(requestid) === String(body.requestId) && clientid === body.clientId,
      )
      // Also guards the next line: splice(-1, 1) would remove the last request of the list.
      if (index < 0) throw new Refusal('该申请已处理')
      open.splice(index, 1)
    },
    {
      encoding: 'json',
      fields: {
        appId: 'uuid',
        ltdNo: 'text',
        clientId: 'filled',
        requestId: 'filled',
        dealType: 'filled',
        dealResult: 'number',
        dealRemark: 'filled?',
      },
    },
  ),
)
