import { chooseFrom } from '@/common/chooseFrom'
import { isOffered, type OtherDownload } from '@/common/taskDownloads'
import { isSwitchedOn } from '@/config/phoneSettings'
import { thisArea } from '@/config/thisArea'
import { confirm, toast, withLoading } from '@/platform/dialogs'
import {
  arrearsDownload,
  bookDownload,
  censusDownload,
  readingDownload,
  rereadDownload,
  reviewDownload,
} from './downloads'
import { arrivedBooks, downloadBooks, downloadTasks, runningDownload } from './runningDownload'
import type { AnyDownload } from './taskDownload'
import { useBookChoice } from './useBookChoice'

const others: Record<OtherDownload, AnyDownload> = {
  复核数据下载: reviewDownload,
  复抄数据下载: rereadDownload,
  催费数据下载: arrearsDownload,
  普查数据下载: censusDownload,
}

/** The download page: the reader's books, and the way from the tap to the tasks on the phone. */
export function useTaskDownload() {
  const choice = useBookChoice()
  const byBook = thisArea.sheetNoDownData || isSwitchedOn('listupfortypecheck')
  if (!runningDownload.value) arrivedBooks.value = []

  const downloadReadings = () => (byBook ? downloadChosenBooks() : downloadTasks(readingDownload))

  async function downloadChosenBooks() {
    if (!choice.books.value.length) await withLoading('正在下载中...', choice.load)
    if (choice.problem.value) return toast(choice.problem.value, { icon: 'fail' })
    if (!choice.books.value.length) return toast(readingDownload.empty)
    await downloadBooks(choice.chosen.value.map((book) => ({ book, task: bookDownload(book) })))
  }

  async function chooseKind() {
    const offered = (Object.keys(others) as OtherDownload[]).filter(isOffered)
    const kinds = [
      { name: '抄表数据下载', run: downloadReadings },
      ...offered.map((name) => ({ name, run: () => downloadTasks(others[name]) })),
    ]
    const kind = await chooseFrom(kinds, ({ name }) => name, '下载列表')
    await kind?.run()
  }

  async function start() {
    if (thisArea.showTemplate) return chooseKind()
    const content = ['是否下载数据', choice.spelled.value].filter(Boolean).join('\n')
    if (await confirm({ title: '提示', content })) await downloadReadings()
  }

  return { ...choice, byBook, start }
}
