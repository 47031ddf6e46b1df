import { computed, ref, shallowRef } from 'vue'
import { getSheetList, type Sheet } from '@/api/copy'
import { failureText, type RequestFailed } from '@/http/failure'
import { isOk } from '@/http/mis'
import { storedText } from '@/platform/storage'

/** The reader's meter books and which of them he wants. */
export function useBookChoice() {
  const books = shallowRef<Sheet[]>([])
  const ticked = ref<string[]>([])

  /** Asks for the books. Gives the reason when they can't be had, else ''. */
  async function load(): Promise<string> {
    const query = { sheetNo: '', copyUser: storedText('userno'), taskType: '1' } as const
    try {
      const reply = await getSheetList(query)
      if (!isOk(reply)) return failureText({ data: reply })
      books.value = reply.data ?? []
      return ''
    } catch (error) {
      return (error as RequestFailed).message
    }
  }

  const numbers = computed(() => books.value.map(({ sheeNo }) => sheeNo))
  /** No choice means all of them. */
  const chosen = computed(() => {
    const some = numbers.value.filter((sheeNo) => ticked.value.includes(sheeNo))
    return some.length ? some : numbers.value
  })

  function tickAll(on: boolean) {
    ticked.value = on ? [...numbers.value] : []
  }

  return { books, ticked, chosen, load, tickAll }
}
