import { IconBook2, IconBuildingCommunity } from '@tabler/icons-vue'
import {
  getAreaName,
  getAreaSheetNo,
  getSheetNoListCardNO,
  type Area,
  type AreaBook,
  type AreaClient,
  type AreaPart,
} from '@/api/areas'
import { text } from '@/common/stored'
import { answerOf, NOTHING_FOUND, type List } from '@/engines/lists'
import { told } from '../told'

// From a housing estate to its meter books, from a book to its customers.

const paged = { size: 20, more: 'next', loads: 'opened' } as const
const byName = (label: string, placeholder: string) => ({
  focused: true,
  fields: [{ name: 'name', label, placeholder }] as const,
})

/** `ofAll`: 1 also brings those of other readers. */
export const areas = (ofAll: () => AreaPart['queryAll']): List<Area, 'name'> => ({
  ...paged,
  search: byName('小区名称', '请输入小区名称'),
  async load({ searched, page, size }) {
    const part = { queryAll: ofAll(), page, pageNum: size }
    return answerOf(await getAreaName(part, searched?.name ?? ''), NOTHING_FOUND)
  },
  card: ({ areaName }) => ({ icon: IconBuildingCommunity, name: text(areaName), lines: [] }),
  opens: ({ areaCode }) => ({
    page: '/pages/area/areaDetails',
    query: { areaCode, queryAll: ofAll() },
  }),
})

export const areaBooks = (areaCode = '', queryAll = '0'): List<AreaBook, 'name'> => ({
  ...paged,
  search: byName('表册名', '请输入表册名'),
  async load({ searched, page, size }) {
    const part = { queryAll, page, pageNum: size }
    return answerOf(await getAreaSheetNo(part, areaCode, searched?.name ?? ''), NOTHING_FOUND)
  },
  card: (book) => ({
    icon: IconBook2,
    name: text(book.sheetName),
    lines: told(book, ['表册号', 'sheeNo'], ['总户数', 'copyNum']),
  }),
  opens: ({ sheeNo }) => ({ page: '/pages/area/areaUserList', query: { sheeNo, queryAll } }),
})

export const bookClients = (sheetNo = '', queryAll = '0'): List<AreaClient, 'name'> => ({
  ...paged,
  search: byName('地址', '支持地址模糊查询'),
  async load({ searched, page, size }) {
    const part = { queryAll, page, pageNum: size }
    return answerOf(await getSheetNoListCardNO(part, sheetNo, searched?.name ?? ''), NOTHING_FOUND)
  },
  card: (client) => ({
    name: text(client.cardName),
    lines: told(client, ['地址', 'address'], ['户号', 'cardNo'], ['蓝牌号', 'BlueCardNum']),
  }),
  opens: ({ cardNo: clientId }) => ({
    page: '/pages/data/pirrowesearch/pirrowedetails',
    query: { clientId, valveStatus: false },
  }),
})
