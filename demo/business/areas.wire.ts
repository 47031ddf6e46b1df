import * as api from '@/api/areas'
import type { Wires } from '../wire'

const part = { queryAll: 0, page: 1, pageNum: 20 } as const

export default {
  getAreaName: () => api.getAreaName(part, ''),
  async getAreaSheetNo() {
    const [area] = (await api.getAreaName(part, '')).data!
    return api.getAreaSheetNo(part, String(area.areaCode), '')
  },
  getSheetNoListCardNO: () => api.getSheetNoListCardNO(part, '010201', ''),
} satisfies Wires<typeof api>
