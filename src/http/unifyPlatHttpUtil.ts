import { createClient } from './client'

// Other programs take these from either client.
export { AppType, MIS_BASE, URL_BASE, WORKFLOW_BASE } from './httpUtil'

/** The client of the unified platform. */
export const unifyPlatHttpUtil = createClient({
  contentType: 'application/json;charset=UTF-8',
  identity: { 'x-tenantid-header': 'tenantId', 'x-userid-header': 'userId' },
  endsLogin: ({ errorCode }) => ['400', '401'].includes(String(errorCode)),
})
