import { createClient } from './client'

/** The client of the unified platform. */
export const unifyPlatHttpUtil = createClient({
  contentType: 'application/json;charset=UTF-8',
  identity: { 'x-tenantid-header': 'tenantId', 'x-userid-header': 'userId' },
  endsLogin: ({ errorCode }) => ['400', '401'].includes(String(errorCode)),
})
