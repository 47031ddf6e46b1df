import { thisArea } from '@/config/thisArea'
import { createClient, type PlatformError } from './client'

export const { URL_BASE, MIS_BASE, WORKFLOW_BASE } = thisArea
export const AppType = 2

const TOKEN_RUN_OUT = 'gateway.jwt_token_valid_fail-1'

export const isRunOut = ({ errorCode, errorType }: PlatformError): boolean =>
  ['400', '401'].includes(String(errorCode)) && errorType === TOKEN_RUN_OUT

/** The client of the business server, the workflow engine and, with whole addresses, of anything else. */
export const httpUtil = createClient({
  contentType: 'application/x-www-form-urlencoded',
  identity: {
    'x-tenantid-header': 'tenantId',
    'x-tenant-schema': 'tenant',
    'x-ltdno-header': 'ltdno',
    'x-username-header': 'userName',
    'x-userid-header': 'userId',
  },
  endsLogin: isRunOut,
})
