import { Router } from 'express'
import { mis } from '../strict'
import { flows, workflowDictionary } from './flows'

/** The workflow engine: its dictionary and the flows that a user may start. */
export function workflowServer(): Router {
  const router = Router()
  router.post(
    '/getDataDictionary',
    mis(
      ({ body }) => {
        const wanted = body.key.split(',').filter(Boolean)
        return workflowDictionary.filter(({ pan }) => !wanted.length || wanted.includes(pan))
      },
      { encoding: 'form', fields: { key: 'text', ltdno: 'text' } },
    ),
  )
  const own = { encoding: 'form', fields: { userno: 'filled' } } as const
  router.post(
    '/getFlowStepList',
    mis(() => flows, own),
  )
  router.post(
    '/getFlowcode',
    // The older form of the same list: the code stands at element 0.
    mis(() => flows.map((flow) => ({ 0: flow.formcode, ...flow })), own),
  )
  return router
}
