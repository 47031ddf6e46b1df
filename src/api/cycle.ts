import { postMis } from '@/http/mis'

/** Sends periodic meter checks as they are stored, without an envelope. */
export const uploadCycleData = (checks: object[]) => postMis('api/cycle/uploadCycleData', checks)
