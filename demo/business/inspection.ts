/*
 * Gives each member of staff the same rounds and remembers which of them he has ended.
 * inspectionsOf builds the list afresh at each call, while the ended ids sit in one Set in the
 * world that everybody shares. patrolTaskUpdate adds to that Set, and the next patrolDataDown
 * shows the result. The two meterService routes check what they are sent and store nothing.
 */
import { Router } from 'express'
import type { InspectionTask } from '../../src/api/inspection'
import { mis, Refusal, type Call } from '../strict'
import type { World } from '../world'
import { customerOf, identity, reader } from './identity'

/** Inspections: the tasks, the track of an inspector, and what he reports to the engineers. */
const router = Router()
export default router

const rounds = [
  ['管网日常巡检', '河东街道青石巷至老粮站家属院DN300主管沿线阀门井、消火栓及井盖'],
  ['施工现场巡检', '城东二期小区室外管网施工现场，查看沟槽支护和警示标志'],
  ['水质取样点巡检', '第二小学门口、幼儿园门口取样龙头'],
  ['阀门井巡检', '滨河路沿线12座阀门井，测井内积水深度'],
]

/** Everybody has the same rounds; what one has ended is over for him alone. */
const ended = (world: World) => world.part('ended inspections', () => new Set<string>())

function inspectionsOf(call: Call<{ userNo: string }>): InspectionTask[] {
  const { userno } = reader(call, call.body.userNo)
  return rounds.map(([checkType, checkContent], index): InspectionTask => {
    // The staff number comes first, so ids of different people stay apart in the shared Set: the
    // second round of user 1002 is "10022".
    const checkId = `${userno}${index + 1}`
    // Becomes 1 or 0, and serves as both the finished and the isupload flag.
    const isOver = Number(ended(call.world).has(checkId))
    return { checkId, checkType, checkContent, finished: isOver, isupload: isOver }
  })
}

router.post('/copy/patrolDataDown', mis(inspectionsOf, { encoding: 'json', fields: identity }))

interface Ends {
  userNo: string
  param: { checkId: string; checkRemark: string }[]
}

router.post(
  '/copy/patrolTaskUpdate',
  mis(
    (call: Call<Ends>) => {
      const known = inspectionsOf(call)
      for (const { checkId } of call.body.param) {
        // The known tasks are those of the named user, so a checkId of somebody else's round is
        // refused. Ending a round twice changes nothing.
        if (!known.some((task) => task.checkId === checkId)) throw new Refusal('巡检任务不存在')
        ended(call.world).add(checkId)
      }
    },
    {
      encoding: 'json',
      fields: { ...identity, param: [{ checkId: 'filled', checkRemark: 'filled' }] },
    },
  ),
)

router.post(
  '/meterService/checkGpsUpload',
  // The track runs on after a logout: then nobody is signed in, and the user is "100".
  mis(() => undefined, {
    encoding: 'json',
    access: 'anyone',
    fields: { ...identity, checkId: 'text', gpspoint: 'filled' },
  }),
)
router.post(
  '/meterService/addProjectInfo',
  mis(
    (call) => {
      reader(call, call.body.userNo)
      // A report tied to an inspection may leave the customer empty. Without a checkid the
      // customer must exist, and a clientId that is given is looked up in either case.
      if (call.body.clientId || !call.body.checkid) customerOf(call, call.body.clientId)
    },
    {
      encoding: 'json',
      fields: {
        ...identity,
        applyuser: 'filled',
        applyreson: 'filled',
        managetype: 'text',
        clientId: 'text',
        address: 'filled',
        checkid: 'text?',
        filename: 'text?',
      },
    },
  ),
)
