/*
 * Answers which applications may be started, from a fixed list. `platform` checks the session and
 * the query fields before the handler runs, and sends the result without an envelope.
 */
import { Router } from 'express'
import type { AllowedFlow, AllowedFlows } from '../../src/api/workflow'
import { platform } from '../strict'

const flows: AllowedFlow[] = [
  { ddValueDisplay: '换表申请', ddValueActual: 'meter_change' },
  { ddValueDisplay: '用水性质变更', ddValueActual: 'water_type_change' },
  { ddValueDisplay: '用户报修', ddValueActual: 'repair_report' },
]

/** Which applications a reader may start from the reading screen. */
const router = Router()
export default router

router.get(
  '/workflow-platform/api-workflow/sys-dd-value/queryPageByDdCode',
  platform(
    ({ body }): AllowedFlows => {
      // Another code gets an empty list with total 0, not a refusal. The list comes whole,
      // whatever `page` and `size` say.
      const records = body.ddCode === 'allowedAppApply' ? flows : []
      return { records, total: records.length }
    },
    {
      encoding: 'query',
      access: 'token',
      fields: {
        page: 'number',
        size: 'number',
        ddCode: 'filled',
        ddValueStatus: 'text',
        ddValueDisplay: 'text',
      },
    },
  ),
)
