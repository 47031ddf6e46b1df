import { getAPPForm } from '@/api/bills'
import { getProjectList } from '@/api/households'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { number } from '@/common/stored'
import { thisArea } from '@/config/thisArea'
import { networkType } from '@/platform/network'
import { storedText } from '@/platform/storage'
import type { OpenBill } from './openBill'

/** What tells of a bill whether its households are built at this step. */
export type AtStep = Pick<OpenBill, 'billno' | 'processid'> & {
  query?: Pick<OpenBill['query'], 'showd'>
  step: Pick<OpenBill['step'], 'stepname'>
}

const isKept = ({ query }: AtStep) => query?.showd !== '1'

/** The engine's answer about a bill. Of one that the phone keeps it is no without a network, not an error each time. */
export const askEngine = (bill: AtStep, answer: Promise<boolean>) =>
  answer.catch((error: unknown) => {
    if (isKept(bill) && networkType() === 'none') return false
    throw error
  })

/** Whether the bill has households to build: by the phone's copy of it, else by the engine. */
export async function hasHouseholds(bill: AtStep): Promise<boolean> {
  if (isKept(bill) && bill.step.stepname.includes('工程施工')) return true
  return askEngine(bill, getAPPForm(bill))
}

/** How many households of the bill are unbuilt on the phone; nothing if the phone has none of them. */
async function unbuiltHere({ billno }: AtStep): Promise<number | undefined> {
  if (!thisArea.isShowAgency) return undefined
  const sql = `select total(finished is not 1) unbuilt from tb_data_list
    where billno = ? and userno = ? having count(*) > 0`
  const own = [billno, storedText('userno')]
  return (await selectSql<{ unbuilt: number }>(sql, 'smartphone', own))[0]?.unbuilt
}

/** How many households nobody has built yet; 0 as well where nobody tells. */
export async function unbuiltHouseholds(bill: AtStep): Promise<number> {
  if (!(await hasHouseholds(bill))) return 0
  const here = await unbuiltHere(bill)
  return here ?? number((await getProjectList(bill, 1, { page: 1, pagenum: 1 })).totalcount)
}

export async function hasUnsentHouseholds({ billno }: AtStep): Promise<boolean> {
  if (!thisArea.isShowAgency) return false
  const unsent = `select 1 from tb_data_list
    where billno = ? and userno = ? and finished is 1 and isupload is not 1 limit 1`
  return (await selectSql(unsent, 'smartphone', [billno, storedText('userno')])).length > 0
}
