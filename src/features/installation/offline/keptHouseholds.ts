import { all, is } from '@/common/sqllite_utils/condition'
import { flag } from '@/common/stored'
import { fromTable, type List } from '@/engines/lists'
import { isNetworkWeak, leftBehind } from '@/engines/outbox'
import { householdRecord, sendHouseholds, type KeptHousehold } from '@/features/workflow'
import { alert, toast, withLoading } from '@/platform/dialogs'
import { storedText } from '@/platform/storage'
import { householdCard } from '../household/householdList'

const BUILT = 'finished is 1'
const own = () => is('userno', storedText('userno'))

/**
 * Households that were built without a network: those of one bill that wait, or all that were sent. Then a search finds
 * the others, too.
 */
export function builtOffline(billno?: string): List<KeptHousehold, 'hh' | 'address'> {
  const wanted = billno
    ? all(is('billno', billno), BUILT, 'isupload is not 1')
    : all(BUILT, 'isupload is 1')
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
    card: (row) => ({
      ...householdCard(householdRecord(row)),
      tags: flag(row.isupload) ? [] : [{ text: '未上传', kind: 'warn' }],
      result: row.refusal
        ? [{ label: '未通过：', value: row.refusal, red: true, wide: true }]
        : undefined,
    }),
    opens: (row) => ({
      page: '/pages/business/bnetcopy/ListSubstance',
      hands: { billDate: { ...householdRecord(row), uparams: row.uparams } },
    }),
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
