import { dictionary } from '@/common/dictionary'
import type { Condition as SearchCondition } from '@/components/SearchPanel.vue'
import { edition } from '@/config/editions'
import { thisArea } from '@/config/thisArea'
import { contains } from '../query'
import type { Condition } from '../taskList'

type Found =
  /** The books in which the row stands. The customer's reading screen may open at once. */
  | { customer: Condition }
  | { books: Condition }
  /** The page with customers of all books takes over. */
  | { list: 'clientName' | 'address' | 'waterState' }

interface BookSearch extends SearchCondition {
  shown: boolean | undefined
  find(text: string): Found
}

const customer =
  (column: string) =>
  (text: string): Found => ({ customer: { sql: `${column} = ?`, values: [text] } })
const books =
  (column: string) =>
  (text: string): Found => ({ books: contains(column, text) })
const list = (field: 'clientName' | 'address' | 'waterState') => (): Found => ({ list: field })

const states = () => dictionary.kind('waterstatus').map(({ pav }) => pav)

/** The conditions in the order of the panel, as far as the edition has them: without any there is no search. */
export function bookSearches(): BookSearch[] {
  if (!edition.bookSearch.shown) return []
  const all: BookSearch[] = [
    { label: '户名', shown: thisArea.queryClientName, find: list('clientName') },
    { label: '地址', shown: thisArea.queryAddress, find: list('address') },
    { label: '表身号', shown: thisArea.queryMeterNo, find: customer('meterNo') },
    { label: '户号', shown: thisArea.queryClientId, find: customer('clientId'), numeric: true },
    { label: '表册号', shown: thisArea.querySheetNo, find: books('sheetNo') },
    { label: '表册名称', shown: thisArea.querySheetName, find: books('sheetName') },
    {
      label: '用水状态',
      shown: edition.bookSearch.byWaterState,
      find: list('waterState'),
      options: states(),
    },
  ]
  return all.filter(({ shown }) => shown)
}

/** With several conditions filled in, the most telling one decides. */
export const decisive = ['户号', '表身号', '户名', '地址', '表册号', '表册名称', '用水状态']
