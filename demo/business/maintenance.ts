/*
 * Keeps two lists of open tasks, one for equipment beside the meters and one for meter wells, both
 * made from the customers of reader 1001. The two query routes share find, which checks the user,
 * filters and cuts out a page. insertMaintainResult removes a finished task from whichever list
 * holds it, so later queries no longer show it. insertSurfaceWellTask only checks the user and the
 * customer and leaves both lists alone.
 */
import { Router } from 'express'
import type { MaintenanceTask } from '../../src/api/maintenance'
import { mis, Refusal, type Call } from '../strict'
import { utility } from '../utility'
import { monthsAgo } from '../utility/calendar'
import { coded } from '../utility/dictionary'
import type { World } from '../world'
import { customerOf, identity, pageOf, reader } from './identity'

/** Tasks on meter wells and on what hangs beside the meters. */
const router = Router()
export default router

type Task = ReturnType<typeof makeTask>

/**
 * The index runs within one list and fixes the number: equipment task 5 gets logId 7005, well task
 * 5 gets 8005. The two ranges stay apart as long as there are no more than 1000 equipment tasks.
 */
function makeTask(customer: Record<string, unknown>, index: number, isWell: boolean) {
  // Runs through 1 to 4 and starts again, so index 5 gives "2".
  const manageType = String(1 + (index % 4))
  // Has the form of the ids from picturesOf, so the picture route in file.ts can draw it.
  const picture = `${customer.clientId}-1-a`
  return {
    logId: (isWell ? 8000 : 7000) + index,
    clientId: String(customer.clientId),
    clientName: String(customer.clientName),
    meterNo: String(customer.meterNo),
    address: String(customer.address),
    addRess: String(customer.address),
    sheetNo: String(customer.sheetNo),
    wellNo: `JJ${1000 + index}`,
    manageType,
    managetName: coded('maintaintype', manageType).split(':')[1],
    busName: isWell ? '表井维护' : '附属设备维护',
    applypicno: picture,
    applyPicno: picture,
    applyUser: '苏婷',
    applyDate: `${monthsAgo(0, 1 + (index % 20))} 10:12:00`,
    applyReason: isWell ? '井盖破损，行人有跌落危险' : '表前阀门关不严，持续滴水',
    dealresult: '',
    remark: '',
  } satisfies Required<MaintenanceTask> & Record<string, unknown>
}

function tasks(world: World): { equipment: Task[]; wells: Task[] } {
  // insertMaintainResult splices these very arrays, so they must live on in the world; lists built
  // anew would bring finished tasks back.
  return world.part('maintenance', () => {
    const customers = utility(world).customersOf('1001')
    // A step of 19 keeps the customers at places 3, 22, 41 and so on. The index passed to makeTask
    // counts only those kept, so the logIds run without gaps.
    const every = (step: number, isWell: boolean) =>
      customers
        .filter((_, index) => index % step === 3)
        .map((customer, index) => makeTask(customer, index, isWell))
    return { equipment: every(19, false), wells: every(97, true) }
  })
}

const asked = {
  ...identity,
  taskType: 'number',
  type: 'text?',
  page: 'number',
  pagenum: 'number',
} as const
const conditions = {
  sheetNo: 'text?',
  meterNo: 'text?',
  clientId: 'text?',
  address: 'text?',
  wellNo: 'text?',
} as const

/**
 * A condition that is missing or empty becomes '', which every string contains, so it excludes
 * nothing. Filled ones match any part of the value, and all of them must match. Paging comes last,
 * so page numbers count matching tasks only.
 */
function find(call: Call, all: Task[]): Task[] {
  reader(call, call.body.userNo)
  const names = Object.keys(conditions) as (keyof typeof conditions)[]
  const found = all.filter((task) =>
    names.every((name) => task[name].includes(call.body[name] ?? '')),
  )
  return pageOf(found, call.body.page, call.body.pagenum)
}

router.post(
  '/meterService/getMaintainTask',
  mis((call) => find(call, tasks(call.world).equipment), {
    encoding: 'json',
    fields: { ...asked, ...conditions },
  }),
)
router.post(
  '/meterService/getSurfaceWellTask',
  mis((call) => find(call, tasks(call.world).wells), {
    encoding: 'json',
    fields: { ...asked, ...conditions },
  }),
)

const result = {
  ...identity,
  clientId: 'filled',
  dealresult: 'text',
  managetype: 'text?',
  remark: 'text?',
  filename: 'text',
} as const

router.post(
  '/meterService/insertMaintainResult',
  mis(
    (call) => {
      reader(call, call.body.userNo)
      const { equipment, wells } = tasks(call.world)
      // The request doesn't say which list the task is in, so both are searched. A task reported a
      // second time is in neither and ends in the refusal.
      for (const list of [equipment, wells]) {
        const index = list.findIndex(({ logId }) => String(logId) === String(call.body.logId))
        if (index >= 0) return void list.splice(index, 1)
      }
      throw new Refusal('该任务已处理')
    },
    { encoding: 'json', fields: { ...result, logId: 'filled', dealresult: 'filled' } },
  ),
)
router.post(
  '/meterService/insertSurfaceWellTask',
  mis(
    (call) => {
      reader(call, call.body.userNo)
      customerOf(call, call.body.clientId)
    },
    { encoding: 'json', fields: { ...result, gpspoint: 'text' } },
  ),
)
