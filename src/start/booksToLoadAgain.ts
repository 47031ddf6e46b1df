import { text } from '@/common/stored'
import { alert } from '@/platform/dialogs'
import { storage, storedText } from '@/platform/storage'
import { tabShown } from './once'

/** A book of which an update of the app couldn't keep all tasks. */
export interface BookToLoad {
  name: string
  /** Its reader; whoever signs in if it names none. */
  copyUser: string | null
}

const KEY = 'booksToLoadAgain'

export const noteBooksToLoad = (books: readonly BookToLoad[]): void =>
  storage.set(KEY, books.length ? books : undefined)

/** Each reader hears of his own, until he has read it. */
export async function tellBooksToLoad(): Promise<void> {
  const books = storage.get<BookToLoad[]>(KEY) ?? []
  const own = books.filter(({ copyUser }) => ['', storedText('userno')].includes(text(copyUser)))
  if (!own.length) return
  await tabShown()
  const names = own.map(({ name }) => name).join('、')
  await alert({ title: '提示', content: `${names}有新一期的抄表任务，上传抄表后请重新下载` })
  noteBooksToLoad(books.filter((book) => !own.includes(book)))
}
