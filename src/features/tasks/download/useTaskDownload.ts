import { computed } from 'vue'
import { chooseFrom } from '@/common/chooseFrom'
import { oneAtATime } from '@/common/oneAtATime'
import { text } from '@/common/stored'
import { isOffered, type OtherDownload } from '@/common/offeredDownloads'
import { everybodysUnsaved } from '@/common/tasks'
import { tenAtMost } from '@/common/tenAtMost'
import { isSwitchedOn } from '@/config/phoneSettings'
import { thisArea } from '@/config/thisArea'
import { confirm, toast, withLoading } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { storedText } from '@/platform/storage'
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

/** What was typed and never saved ends with its month, also where a colleague loads the new one. */
async function unsavedWords(): Promise<string> {
  const typed = (await everybodysUnsaved('tb_task')).filter(({ saved }) => !saved)
  if (!typed.length) return ''
  const customers = typed.map(({ row, maker }) => {
    const name = text(row.clientName) || text(row.clientId)
    return maker === storedText('userno') ? name : `${name}（工号${maker}录入）`
  })
  return `${tenAtMost(customers)}的读数已录入但未保存。如有新一期抄表任务，未保存的读数将被清除`
}

/** The download page: the reader's books, and the way from the tap to the tasks on the phone. */
export function useTaskDownload() {
  const choice = useBookChoice()
  const byBook = thisArea.sheetNoDownData || isSwitchedOn('listupfortypecheck')
  if (!runningDownload.value) arrivedBooks.value = []

  /** Who has chosen readings from the list is asked only where something can be lost. */
  async function downloadReadings({ isChosen }: { isChosen: boolean }) {
    const page = navigation.current()
    const unsaved = await unsavedWords()
    // On a busy phone he may have gone elsewhere by now.
    if (navigation.current() !== page) return
    const content = ['是否下载数据', choice.spelled.value, unsaved].filter(Boolean).join('\n')
    const isMeant = (isChosen && !unsaved) || (await confirm({ title: '提示', content }))
    if (isMeant) await (byBook ? downloadChosenBooks() : downloadTasks(readingDownload))
  }

  async function downloadChosenBooks() {
    if (!choice.books.value.length) await withLoading('正在下载中...', choice.load)
    if (choice.problem.value) return toast(choice.problem.value, { icon: 'fail' })
    if (!choice.books.value.length) return toast(readingDownload.empty)
    await downloadBooks(choice.chosen.value.map((book) => ({ book, task: bookDownload(book) })))
  }

  const offered = (Object.keys(others) as OtherDownload[]).filter(isOffered)
  async function chooseKind() {
    const kinds = [
      { name: '抄表数据下载', run: () => downloadReadings({ isChosen: true }) },
      ...offered.map((name) => ({ name, run: () => downloadTasks(others[name]) })),
    ]
    const kind = await chooseFrom(kinds, ({ name }) => name, '下载列表')
    await kind?.run()
  }

  /** The phone looks for unsaved readings first: a second tap meanwhile asks no second time. */
  const { alone } = oneAtATime()
  const start = () =>
    alone({}, () => (thisArea.showTemplate ? chooseKind() : downloadReadings({ isChosen: false })))

  /** There are no readings for him, and nothing else comes from here. */
  const bringsNothing = computed(() => choice.hasNone.value && !offered.length)

  return { ...choice, byBook, bringsNothing, start }
}
