import { computed, ref, shallowRef } from 'vue'
import { getSheetList, type Sheet } from '@/api/copy'
import { problemText } from '@/common/problemText'
import { listFrom } from '@/common/stored'
import { accepted } from '@/http/mis'
import { storedText } from '@/platform/storage'

/** The reader's meter books and which of them he wants. */
export function useBookChoice() {
  const books = shallowRef<Sheet[]>([])
  const ticked = ref<string[]>([])
  /** Why the books didn't come, else ''. */
  const problem = ref('')

  async function load(): Promise<void> {
    const query = { sheetNo: '', copyUser: storedText('userno'), taskType: '1' } as const
    try {
      books.value = listFrom((await accepted(getSheetList(query))).data)
      problem.value = ''
    } catch (error) {
      problem.value = problemText(error)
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

  return { books, ticked, chosen, problem, load, tickAll }
}
