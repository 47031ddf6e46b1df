import { identity, postMis } from '@/http/mis'

export interface ProjectReport {
  applyreson: string
  managetype: string
  clientId: string
  address: string
}

/** Reports a meter that needs work. */
export function addProjectInfo({ applyreson, managetype, clientId, address }: ProjectReport) {
  const { appId, ltdNo, userNo } = identity()
  const applicant = { appId, ltdNo: ltdNo || 1, userNo, applyuser: userNo }
  const body = { ...applicant, applyreson, managetype, clientId, address }
  return postMis('meterService/addProjectInfo', body)
}
