import { countPhotos, listPhotos, media, type PhotoRecord } from '@/common/photos'
import type { List } from '@/engines/lists'

/** The photos and recordings of all customers on the phone: by whether the server has them, or searched for among all. */
export const allPhotos: List<PhotoRecord, 'clientId' | 'sheetNo'> = {
  tabs: ['已上传', '未上传', '全部'],
  search: {
    oneAtATime: true,
    endsWithTab: true,
    fields: [
      { name: 'clientId', label: '户号' },
      { name: 'sheetNo', label: '表册号' },
    ],
    refuses: (searched) => !Object.keys(searched).length && '查询数据不能为空',
  },
  async load({ tab, searched }) {
    const rows = await listPhotos({
      ...(searched ?? [{ sent: true }, { sent: false }, {}][tab]),
      imgtypes: media.ofReadings,
    })
    return searched && !rows.length ? { says: '暂未找到查询数据' } : { rows }
  },
  async counts() {
    const { sent, waiting, all } = await countPhotos()
    return [sent, waiting, all]
  },
}
