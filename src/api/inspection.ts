import type { StoredValue } from '@/common/stored'
import { identity, postMis } from '@/http/mis'

/** Requests about inspections name the first company where the user has none. */
const inspector = () => {
  const { appId, ltdNo, userNo } = identity()
  return { appId, ltdNo: ltdNo || 1, userNo }
}

/** A flag is 1 once the inspection has begun, and once it is over. */
export interface InspectionTask {
  checkId: StoredValue
  checkType: StoredValue
  checkContent: StoredValue
  finished: StoredValue
  isupload: StoredValue
}

/** The user's inspections. */
export const patrolDataDown = () =>
  postMis<InspectionTask[]>('copy/patrolDataDown', identity(), 'json', { once: false })

/** Ends an inspection. */
export const patrolTaskUpdate = (checkId: string, checkRemark: string) =>
  postMis('copy/patrolTaskUpdate', { ...inspector(), param: [{ checkId, checkRemark }] })

export interface ProjectReport {
  applyreson: string
  managetype: string
  clientId: string
  address: string
  /** The inspection during which it was found. */
  checkid?: string
  /** The names of its photos, joined by ",". */
  filename?: string
}

/** Reports a meter that needs work. */
export function addProjectInfo(report: ProjectReport) {
  const applicant = inspector()
  const body = { ...applicant, applyuser: applicant.userNo, ...report }
  return postMis('meterService/addProjectInfo', body)
}
