import { computed, ref, shallowRef } from 'vue'
import { getSheetList, type Sheet } from '@/api/copy'
import { problemText } from '@/common/problemText'
import { text } from '@/common/stored'
import { storedText } from '@/platform/storage'

/** The reader's meter books and which of them he wants. */
export function useBookChoice() {
  const books = shallowRef<Sheet[]>([])
  const ticked = ref<string[]>([])
  /** Why the books didn't come, else ''. */
  const problem = ref('')
  /** The server knows no book of his. */
  const hasNone = ref(false)

  async function load(): Promise<void> {
    const query = { sheetNo: '', copyUser: storedText('userno'), taskType: '1' } as const
    try {
      books.value = await getSheetList(query)
      problem.value = ''
      hasNone.value = !books.value.length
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

  /** What comes, in words; '' as long as nobody knows. */
  const spelled = computed(() => {
    const { length } = chosen.value
    if (length > 1 && length === books.value.length) return `全部${length}册`
    const wanted = books.value.filter(({ sheeNo }) => chosen.value.includes(sheeNo))
    return wanted.map(({ sheeNo, sheetName }) => text(sheetName) || sheeNo).join('、')
  })

  function tickAll(on: boolean) {
    ticked.value = on ? [...numbers.value] : []
  }

  return { books, hasNone, ticked, chosen, spelled, problem, load, tickAll }
}
