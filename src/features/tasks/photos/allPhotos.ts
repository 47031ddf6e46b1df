import { countPhotos, listPhotos, media, type PhotoFilter, type PhotoRecord } from '@/common/photos'
import { refusesNoText, type Ask, type List } from '@/engines/lists'

type Name = 'clientId' | 'sheetNo'

/** The photos that a tab or a search is about, however many of them are on the screen. */
export const photosAsked = ({
  tab,
  searched,
}: Pick<Ask<Name>, 'tab' | 'searched'>): PhotoFilter => ({
  ...(searched ?? [{ sent: true }, { sent: false }, {}][tab]),
  imgtypes: media.ofReadings,
})

/** The photos and recordings of all customers on the phone: by whether the server has them, or searched for among all. */
export const allPhotos: List<PhotoRecord, Name> = {
  // Each row reads the file of its photo, and a month has thousands.
  size: 60,
  tabs: ['已上传', '未上传', '全部'],
  search: {
    oneAtATime: true,
    endsWithTab: true,
    fields: [
      { name: 'clientId', label: '户号', placeholder: '请输入信息' },
      { name: 'sheetNo', label: '表册号', placeholder: '请输入信息' },
    ],
    refuses: refusesNoText,
  },
  async load({ page, size, ...asked }) {
    const rows = await listPhotos({ ...photosAsked(asked), page, size })
    return { rows, says: asked.searched && !rows.length && page === 1 ? '暂未找到查询数据' : '' }
  },
  async counts() {
    const { sent, waiting, all } = await countPhotos()
    return [sent, waiting, all]
  },
}
