/*
 * Derives the households of an installation from the list of customers: a run of neighbours that
 * begins with the bill's own customer. The step at which the bill stands decides whether they
 * start with meters, and isBuilt later tells this from 表身号 alone. Bills of other flows get an
 * empty list.
 */
import type { HouseholdRecord } from '../../src/api/households'
import type { Customer } from '../utility'
import { isInstallation, type Flow } from './flows'

/** A household of an installation, as the engine lists it. */
export type Household = HouseholdRecord

interface Installation {
  billno: string
  processid: string
  workno: string
  customer: Customer
  flow: Flow
  place: number
}

/** Neighbours whose meters an installation brings, from the step on at which they are built. */
export function householdsOf(bill: Installation, customers: Customer[]): Household[] {
  if (!isInstallation(bill.flow)) return []
  // indexOf compares by identity, so bill.customer must be one of the very objects in customers.
  const from = customers.indexOf(bill.customer)
  // Gives 3 to 7 households: processid 12 gives 3 + 2 = 5. Close to the end of customers the slice
  // is shorter.
  const size = 3 + (Number(bill.processid) % 5)
  // 工程施工 stands at index 4 of this flow, so meters are there from place 5, 工程验收, on.
  const built = bill.place > bill.flow.stepname.findIndex(({ stepname }) => stepname === '工程施工')
  return customers.slice(from, from + size).map((customer, index): Household => ({
    单据编号: bill.billno,
    工作单号: bill.workno,
    工程编号: bill.workno,
    户号: String(customer.clientId),
    // The first has just become a customer.
    客户编号: index ? `K${bill.processid}${index + 1}` : null,
    业主名称: String(customer.clientName),
    户主名称: String(customer.clientName),
    业主证件类型: '1',
    业主证件号码: null,
    户主证件类型: '1',
    户主证件号码: null,
    地址: String(customer.address),
    用水地址: String(customer.address),
    联系电话: String(customer.linkPhone),
    手机号码: String(customer.mobileNo ?? customer.linkPhone),
    用户类型: '1',
    联系方式: '1',
    水表用途: '1',
    口径: `DN${customer.cliber}`,
    厂家: built ? '1' : null,
    型号: built ? '1' : null,
    类型: built ? '1' : null,
    水表厂家: built ? '1' : null,
    水表型号: built ? '1' : null,
    水表类型: built ? '旋翼机械表' : null,
    业务类型: '新装用户',
    申请原因: null,
    表身号: built ? String(Number(customer.meterNo) + 9000000) : null,
    新表起度: built ? '0' : null,
    施工图片: null,
    验收备注: null,
    验收结果: null,
  }))
}

export const isBuilt = ({ 表身号 }: Household) => Boolean(表身号)
