/*
 * Routes warehouse requests to the state held for the world: fixed choices, meters, stagings,
 * stock records and work orders. The in and out directions share one set of routes, built twice
 * with names derived from the side. A booking is first staged for a user, can then be read, summed
 * up or dropped, and is booked in a later request. Handlers here mostly pick fields from the body
 * and leave the rules to the warehouse object and the helpers beside it.
 */
import { Router } from 'express'
import type { Meter, Staging, StockRecords, WorkOrders } from '../../src/api/warehouse'
import { pageOf } from '../business/identity'
import type { Fields, Shape } from '../fields'
import { platform, type Call, type Contract } from '../strict'
import { sides, warehouse, type Side } from './bookings'
import { storedFiles } from './files'
import { contracts, optionsOf } from './lists'
import { summaryOf } from './meters'
import { countsOf } from './orders'

const json = (fields: Shape): Contract => ({ encoding: 'json', fields })
const form = (fields: Fields = {}): Contract => ({ encoding: 'form', fields })

/** The warehouse with its meters, and the store of files beside it. */
export function warehouseServer(): Router {
  const router = Router()
  router.use('/wms-api/api/v1', choices(), bookings('In'), bookings('Out'), workOrders())
  router.use('/oss-api/api/v1', storedFiles())
  return router
}

function choices(): Router {
  const router = Router()
  router.post(
    '/combo/getComJsonData',
    platform(({ body }) => optionsOf(body.wbName), form({ wbName: 'filled' })),
  )
  // Matches any part of the number, so "018" finds HT-2026-018. An empty text is contained in
  // every string and gives all contracts.
  router.post(
    '/contract/getContractIdAndNoByNo',
    platform(
      ({ body }) => contracts.filter(({ contractNo }) => contractNo.includes(body.contractNo)),
      form({ contractNo: 'text' }),
    ),
  )
  // Unknown numbers drop out without a refusal, because flatMap flattens the empty array to
  // nothing. Asking for 418823601 and 5 gives one meter, so callers can't match the answer to the
  // question by position.
  router.post(
    '/meterInBound/getMeterInfoByMeterNo',
    platform<string[]>(
      ({ world, body }) => body.flatMap((meterNo) => warehouse(world).meters.get(meterNo) ?? []),
      json(['filled']),
    ),
  )
  router.post(
    '/meterInBound/selectMeterInfoStaging',
    platform(
      ({ world, user }) => warehouse(world).staging('In', user)?.meterInfoList ?? [],
      form(),
    ),
  )
  router.post(
    '/meterInBound/updateMeterInfoStaging',
    platform<(Meter & { oldMeterNo: string })[]>(
      ({ world, user, body }) => warehouse(world).correct(user, body),
      json([{ meterNo: 'filled', oldMeterNo: 'filled', caliber: 'filled', '*': 'any?' }]),
    ),
  )
  return router
}

/** What both directions offer, by the same names. */
function bookings(side: Side): Router {
  const router = Router()
  // For "In" this gives "inboundId", and the next line "/meterInBound". The id has a small b and
  // the path a capital one, so neither can be built from the other.
  const id = `${side.toLowerCase()}boundId`
  const at = `/meter${side}Bound`
  const staging = ({ world, user }: Call<unknown>) => warehouse(world).staging(side, user)

  router.post(
    `${at}/meter${side}BoundStaging`,
    platform<Staging>(
      ({ world, user, body }) => warehouse(world).stage(side, user, body),
      json(sides[side].fields),
    ),
  )
  router.post(
    `${at}/selectMeter${side}BoundStaging`,
    platform((call) => staging(call) ?? null, form()),
  )
  router.post(
    `${at}/getMeter${side}BoundStaging`,
    platform((call) => summaryOf(staging(call)?.meterInfoList ?? []), form()),
  )
  router.post(
    `${at}/meter${side}Bound`,
    platform<Staging>(
      ({ world, user, body }) => warehouse(world).book(side, user, body),
      json({ '*': 'any?' }),
    ),
  )
  router.post(
    `${at}/deleteMeter${side}BoundStaging`,
    platform(({ world, user }) => warehouse(world).drop(side, user), form()),
  )
  router.post(
    `${at}/getSelfMeter${side}BoundList`,
    platform(
      ({ world, user, body }): StockRecords => ({
        records: warehouse(world).recordsOf(side, user, body),
      }),
      json({ platform: 'filled', ...sides[side].filters }),
    ),
  )
  // The id's first letter is raised for the path: "inboundId" ends in
  // "getMeterInfoListByInboundId".
  router.post(
    `${at}/getMeterInfoListBy${id[0].toUpperCase()}${id.slice(1)}`,
    platform(
      ({ world, user, body }) => {
        // Filters by the id alone and takes the first record. If none is found the answer is an
        // empty list, not a refusal.
        const [record] = warehouse(world).recordsOf(side, user, { [id]: body[id] })
        return record?.meterInfoList ?? []
      },
      form({ [id]: 'filled' }),
    ),
  )
  return router
}

/**
 * Serves twice: as part of the contracts and as the list of order properties to compare. A name
 * added here must also exist as a string on the mapped orders below.
 */
const filter = {
  workflowId: 'text',
  workflowName: 'text',
  objectName: 'text',
  createTime: 'text',
  bindingNum: 'text',
} as const
const paging = {
  page: 'number',
  size: 'number',
  bindingType: 'filled',
  outboundType: 'filled',
} as const

function workOrders(): Router {
  const router = Router()
  router.post(
    '/workflowMeter/getWorkflowMeterInfoList',
    platform(
      ({ world, body }): WorkOrders => {
        // The needs are stripped from the answer, and createdDate is repeated as createTime
        // because the filter goes by that name.
        const found = warehouse(world)
          .orders.map(({ needs: _, ...order }) => ({ ...order, createTime: order.createdDate }))
          .filter((order) =>
            (Object.keys(filter) as (keyof typeof filter)[]).every((name) =>
              order[name].includes(body[name]),
            ),
          )
        // The total is taken before the page is cut, so it tells how many orders match, not how
        // many are sent.
        return { records: pageOf(found, body.page, body.size), total: found.length }
      },
      json({ ...filter, ...paging }),
    ),
  )
  router.post(
    '/workflowMeter/getWorkflowMeterCountInfoList',
    platform<{ bindingNum?: string; workflowIdS?: string[] }>(
      ({ world, body }) => {
        // An order counts if either the binding number or its id matches, and only once if both
        // do. With neither given nothing matches and the sums are zero.
        const { bindingNum, workflowIdS = [] } = body
        return countsOf(
          warehouse(world).orders.filter(
            (order) => order.bindingNum === bindingNum || workflowIdS.includes(order.workflowId),
          ),
        )
      },
      json({ bindingNum: 'filled?', workflowIdS: 'list?', ...paging }),
    ),
  )
  return router
}
