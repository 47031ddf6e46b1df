import { thisArea } from '@/config/thisArea'

/** What a utility may download beside the readings, as 下载列表 names it. */
const offered = {
  复核数据下载: thisArea.showTemplate,
  复抄数据下载: thisArea.showAding,
  催费数据下载: thisArea.loaderFee,
  普查数据下载: thisArea.censusTemplate,
}

export type OtherDownload = keyof typeof offered

/** Where a utility has no 下载列表, its download page fetches the readings alone. */
export const isOffered = (download: OtherDownload): boolean =>
  Boolean(thisArea.showTemplate && offered[download])

/** What fills a list of such tasks while it is empty. */
export const filledByDownload = (download: OtherDownload) => ({
  download,
  page: isOffered(download) ? '/pages/data/dataExtract' : undefined,
})
