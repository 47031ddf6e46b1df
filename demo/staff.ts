import type { LoginUserRecord } from '../src/features/portal/signIn/platformSteps'

/** A member of the utility's staff, as the business server and the unified platform know him. */
export interface Staff {
  /** The name to sign in with. */
  account: string
  password: string
  name: string
  mobile: string
  /** The reader's number at the business server. */
  userno: string
  /** The same person's id at the unified platform: another number, so that a mix-up shows. */
  platformId: string
  jobNo: string
  ltdno: string
  deptno: string
  deptName: string
  tenantId: string
  dbSchema: string
  /** Right password, but nobody may work with this account. */
  locked?: boolean
}

const company = { ltdno: '101', tenantId: '7', dbSchema: 'water_east', password: '123456' }
const east = { deptno: '10102', deptName: '城东抄表一班' }
const west = { deptno: '10103', deptName: '河西抄表二班' }

export function staff(): Staff[] {
  return [
    person('1001', '陈立国', '13805550101', east),
    person('1002', '周晓梅', '13805550102', east),
    person('1003', '何建平', '13805550103', west),
    person('1004', '苏婷', '13805550104', { deptno: '10110', deptName: '营业稽查科' }),
    person('1005', '马志强', '13805550105', { deptno: '10120', deptName: '表务安装队' }),
    { ...person('1009', '离职人员', '13805550109', west), locked: true },
  ]
}

function person(
  userno: string,
  name: string,
  mobile: string,
  department: { deptno: string; deptName: string },
): Staff {
  const ids = { account: userno, userno, platformId: `88${userno}`, jobNo: `GH${userno}` }
  return { ...company, ...department, ...ids, name, mobile }
}

/** The record of the signed-in user, as the unified platform tells it. */
export function platformRecord(user: Staff): LoginUserRecord {
  const { platformId, account, name, mobile, ltdno, tenantId, dbSchema, jobNo } = user
  return {
    id: platformId,
    username: account,
    realName: name,
    mobile,
    ltdno,
    tenantId,
    dbSchema,
    jobNo,
  }
}
