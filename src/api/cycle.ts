import { byNumber, postMis } from '@/http/mis'

/** Sends periodic meter checks as a bare list, without an envelope. */
export const uploadCycleData = (checks: object[]) =>
  byNumber(postMis('api/cycle/uploadCycleData', checks))
