import type { HouseholdRecord } from '@/api/households'
import { all, is } from '@/common/sqllite_utils/condition'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { flag } from '@/common/stored'
import { thisArea } from '@/config/thisArea'
import { fromTable, type CardContent, type List, type Opening } from '@/engines/lists'
import { isNetworkWeak, leftBehind } from '@/engines/outbox'
import {
  householdKey,
  householdKeys,
  householdRecord,
  sendHouseholds,
  type KeptHousehold,
} from '@/features/workflow'
import { alert, toast, withLoading } from '@/platform/dialogs'
import { storedText } from '@/platform/storage'
import { householdCard } from '../householdCard'

const BUILT = 'finished is 1'
const WAITING = `${BUILT} and isupload is not 1`
const own = () => is('userno', storedText('userno'))

/** What became of a household's record. */
export const marksOf = ({ isupload, refusal }: KeptHousehold): Partial<CardContent> => ({
  tags: flag(isupload) ? [] : [{ text: '未上传', kind: 'warn' }],
  result: refusal ? [{ label: '未通过：', value: refusal, red: true, wide: true }] : undefined,
})

/** It is corrected where it waits. */
export const openKept = (row: KeptHousehold): Opening => ({
  page: '/pages/business/bnetcopy/ListSubstance',
  hands: { billDate: { ...householdRecord(row), uparams: row.uparams } },
})

/** The records of a bill's households that wait, for the engine's rows of the same. */
export async function waitingAt(
  billno: string,
): Promise<(household: HouseholdRecord) => KeptHousehold | undefined> {
  if (!thisArea.isShowAgency) return () => undefined
  const ownWaiting = all(own(), is('billno', billno), WAITING)
  const rows = await selectSql<KeptHousehold>(
    `select * from tb_data_list where ${ownWaiting.sql}`,
    'smartphone',
    ownWaiting.values,
  )
  const waiting = new Map(rows.map((row) => [householdKey(householdRecord(row)), row]))
  return (household) => {
    const key = householdKeys(household).find((each) => waiting.has(each))
    return key === undefined ? undefined : waiting.get(key)
  }
}

/**
 * Households that were built without a network: those of one bill that wait, or all that were sent. Then a search finds
 * the others, too.
 */
export function builtOffline(billno?: string): List<KeptHousehold, 'hh' | 'address'> {
  const wanted = billno ? all(is('billno', billno), WAITING) : all(BUILT, 'isupload is 1')
  const table = fromTable({
    table: 'tb_data_list',
    tabs: [{ rows: all(own(), wanted), searched: billno ? undefined : all(own(), BUILT) }],
    finds: { hh: (number) => is('cardno', number) },
  })
  return {
    size: 20,
    search: {
      findsMore: !billno,
      fields: [
        { name: 'hh', label: '户号' },
        { name: 'address', label: '地址' },
      ],
    },
    async load(ask) {
      const answer = await table.load(ask)
      return { ...answer, says: answer.rows?.length ? '' : '查询无数据' }
    },
    card: (row) => ({ ...householdCard(householdRecord(row)), ...marksOf(row) }),
    opens: openKept,
  }
}

/** Sends the households of one bill and names those that stay. */
export async function uploadHouseholds(billno: string): Promise<void> {
  if (isNetworkWeak()) return
  const sent = await withLoading('loading...', () => sendHouseholds(billno))
  const problem = leftBehind([sent])
  if (problem) await alert({ title: '部分施工数据未上传', content: problem })
  else toast(sent.taken ? '上传完毕' : '施工数据已全部上传')
}
