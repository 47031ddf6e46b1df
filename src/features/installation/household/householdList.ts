import { ref } from 'vue'
import { getProjectList, getUserWaterList, type HouseholdRecord } from '@/api/households'
import { number, text } from '@/common/stored'
import { fromTable, type Answer, type Ask, type List } from '@/engines/lists'
import { billKey, householdRecord } from '@/features/workflow'
import { navigation } from '@/platform/navigation'
import { storedText } from '@/platform/storage'
import { marksOf, openKept, waitingAt } from '../offline/keptHouseholds'
import { householdCard, type Owner } from '../householdCard'

/** What the lists of a bill's households are opened with. */
export type HouseholdQuery = Partial<
  Record<
    | 'billno'
    | 'processid'
    | 'stepid'
    /** "1": households to build, "2": meters to accept, "3": households that are built. */
    | 'ListType'
    /** "1": the engine has them; else the phone. */
    | 'showd'
    | 'engName'
    | 'protype2',
    string
  >
>
type Name = 'hh' | 'address' | 'cardname'
type Load = (ask: Ask<Name>) => Promise<Answer<HouseholdRecord>>

/** Those of a bill on the phone that nobody has built yet. */
function keptHouseholds(billno: string): Load {
  const kept = fromTable({
    table: 'tb_data_list',
    tabs: [
      {
        rows: {
          sql: 'billno = ? and finished is 0 and userno is ?',
          values: [billno, storedText('userno')],
        },
      },
    ],
    finds: { hh: (number) => ({ sql: 'cardno = ?', values: [number] }) },
  })
  return async (ask) => {
    const { rows = [], ended } = await kept.load(ask)
    return { rows: rows.map(householdRecord), ended }
  }
}

export function householdList(query: HouseholdQuery) {
  const { ListType = '1', showd = '1', stepid = '', engName = '', protype2 = '' } = query
  const title = ref({ 2: '验收任务列表', 3: '报装任务完成列表' }[ListType] ?? '报装任务列表')

  const built: Load = async ({ searched, page, size }) => {
    const reply = await getProjectList(billKey(query), '2', { page, pagenum: size }, searched)
    title.value = `报装任务完成列表 ${text(reply.totalcount)}/${text(reply.totalsumcount)}`
    return { rows: reply.data || [] }
  }
  /** Nothing is left to build: the page then leads to the list of what was built. */
  const isAllBuilt = ref(false)
  const toBuild: Load = async ({ searched, page, size }) => {
    const reply = await getProjectList(billKey(query), '1', { page, pagenum: size }, searched)
    const rows = reply.data || []
    const all = number(reply.totalsumcount)
    isAllBuilt.value = !rows.length && !searched && all > 0
    return { rows, says: isAllBuilt.value ? `${all}户已全部施工` : '' }
  }
  const toAccept: Load = async ({ searched, size }) => ({
    rows: await getUserWaterList(billKey(query), stepid, size, searched ?? {}),
  })

  const kinds: Record<string, { load: Load; page: string; owner?: Owner }> = {
    1: {
      load: showd === '1' ? toBuild : (ask) => keptHouseholds(billKey(query).billno)(ask),
      page: 'constructionList_Substance',
      owner: '业主名称',
    },
    2: { load: toAccept, page: 'checkListDate' },
    3: { load: built, page: 'doneConstruction' },
  }
  const { load, page, owner } = kinds[ListType] ?? kinds[1]
  const fields = [
    { name: 'hh', label: '户号' },
    { name: 'address', label: '地址' },
    { name: 'cardname', label: '户主名称' },
  ] as const

  /** What the user has recorded of a household and the engine hasn't got. */
  let waits: Awaited<ReturnType<typeof waitingAt>> = () => undefined

  const list: List<HouseholdRecord, Name> = {
    size: 20,
    grows: 20,
    search: { fields: ListType === '2' ? fields : fields.slice(0, 2) },
    async load(ask) {
      const answer = await load(ask)
      waits = await waitingAt(billKey(query).billno)
      return answer
    },
    card(household) {
      const kept = waits(household)
      return { ...householdCard(household, owner), ...(kept && marksOf(kept)) }
    },
    opens(household) {
      const kept = waits(household)
      if (kept) return openKept(kept)
      return {
        page: `/pages/data/dpackage/${page}`,
        query: { ...billKey(query), engName, protype2, showd },
        // Some rows don't say of which bill they are.
        hands: {
          billDate: { ...household, 单据编号: household.单据编号 || billKey(query).billno },
        },
      }
    },
  }
  const showBuilt = () =>
    navigation.open('/pages/data/dpackage/constructionList', {
      ...query,
      ...{ state: 2, ListType: 3, showd: 1 },
    })
  return { list, title, isAllBuilt, showBuilt }
}
