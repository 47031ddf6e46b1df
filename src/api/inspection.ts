import { identity, postMis } from '@/http/mis'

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
  const { appId, ltdNo, userNo } = identity()
  const applicant = { appId, ltdNo: ltdNo || 1, userNo, applyuser: userNo }
  return postMis('meterService/addProjectInfo', { ...applicant, ...report })
}
