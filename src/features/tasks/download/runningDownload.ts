import { shallowRef } from 'vue'
import { completeDictionary } from '@/features/dictionary'
import { alert, confirm, toast } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { oneAtATime } from '@/common/oneAtATime'
import { download, receive, type Outcome } from './fetchTasks'
import type { AnyDownload } from './taskDownload'

export interface DownloadProgress {
  text: string
  /** The meter book that is on its way, and its place among all that were chosen. */
  detail?: string
  place?: number
  total?: number
  /** How many have arrived, with the part of the one that is on its way. */
  done?: number
}

const { running, alone } = oneAtATime<DownloadProgress>()
const text = '正在下载中...'

/** The download that runs, whichever page began it. */
export const runningDownload = running

/** The books that it has brought so far; they stay until the next one, or the next visit. */
export const arrivedBooks = shallowRef<readonly string[]>([])

/** Leads to the refused readings that hold the download up: another upload alone wouldn't help. */
async function leadToRefused(words: string, refused: number): Promise<void> {
  const content = `${words}\n其中${refused}户无法上传，请先在“抄表上传”中处理。`
  if (await confirm({ title: '提示', content, confirmText: '抄表上传' }))
    void navigation.open('/pages/data/dataUpload')
}

function tell({ shownAs, refusal }: AnyDownload, { result, words, refused }: Outcome): void {
  if (refused) return void leadToRefused(words, refused)
  if (result === 'failed')
    return refusal ? void alert({ content: refusal + words }) : toast(words, { icon: 'fail' })
  if (result !== 'unsent' && shownAs === 'alert') void alert({ content: words })
  else toast(words)
}

/** Brings the dictionary, too, if the phone has none: the forms of the tasks choose from it. */
async function withDictionary(reached: (now: DownloadProgress) => void): Promise<void> {
  const failed = await completeDictionary(() => reached({ text: '正在下载数据字典...' }))
  if (!failed.length) return
  const content = `${failed.join('、')}未能下载，没有它无法填写抄表、换表等数据。请在“数据字典下载”中重试。`
  void alert({ title: '提示', content })
}

export function downloadTasks(task: AnyDownload): Promise<void> {
  return alone({ text }, async (reached) => {
    const outcome = await download(task)
    tell(task, outcome)
    if (outcome.result === 'stored') await withDictionary(reached)
  })
}

/**
 * Downloads one book after the other. What waits to be sent is checked once, before the first. A book that
 * fails ends the download: those before it stay.
 */
export function downloadBooks(
  tasks: readonly { book: string; task: AnyDownload }[],
): Promise<void> {
  return alone({ text }, async (reached) => {
    arrivedBooks.value = []
    for (const [before, { book, task }] of tasks.entries()) {
      const arrived = (share: number) =>
        reached({
          text,
          detail: book,
          place: before + 1,
          total: tasks.length,
          done: before + share,
        })
      arrived(0)
      const outcome = await (before ? receive : download)(task, arrived)
      tell(task, outcome)
      if (outcome.result !== 'stored' && outcome.result !== 'empty') return
      arrivedBooks.value = [...arrivedBooks.value, book]
    }
    await withDictionary(reached)
  })
}
