import { byNumber, postMis } from '@/http/mis'

/** Sends periodic meter checks as a bare list, without an envelope. The server takes the same ones again. */
export const uploadCycleData = (checks: object[]) =>
  byNumber(postMis('api/cycle/uploadCycleData', checks, 'json', { once: false }))
