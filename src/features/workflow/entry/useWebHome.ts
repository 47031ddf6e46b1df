import { computed, ref, shallowRef } from 'vue'
import { getSelfUserTaskCount } from '@/api/billLists'
import { billStatistics, getCompletion, getCompletionRank } from '@/api/workflowFigures'
import { problemText } from '@/common/problemText'
import { number, text, type StoredValue } from '@/common/stored'
import { accepted } from '@/http/mis'
import { onPageShow } from '@/platform/navigation'
import { storedText } from '@/platform/storage'
import { downloadForHome } from './entryDownload'
import { byCode, identify } from './identify'

interface Tile {
  name: string
  count: StoredValue
}

const tilesAtFirst = ['本年完成', '本月完成', '本月新增', '全部未完成'].map((name) => ({
  name,
  count: '–',
}))

/** The web edition's home page: who opens it, and how his work stands. What doesn't arrive stays as it was. */
export function useWebHome() {
  const username = ref(storedText('username'))
  const refused = ref('')
  const waiting = ref('–')
  /** Some of it may be of earlier. */
  const stale = ref(false)
  const tiles = shallowRef<Tile[]>(tilesAtFirst)
  const months = shallowRef<{ name: string; count: number }[]>([])
  const ranks = shallowRef<Awaited<ReturnType<typeof getCompletionRank>>>({})
  /** Which half of the ranking is shown. */
  const half = ref<'已完成' | '未完成'>('已完成')

  const entered = enter()

  async function enter() {
    try {
      const named = await identify(byCode)
      username.value = storedText('username')
      if (named && !storedText('dictionary')) void downloadForHome()
    } catch (error) {
      refused.value = problemText(error)
    }
  }

  const take = <T>(request: Promise<T>, use: (reply: T) => void) =>
    request.then(use, () => void (stale.value = true))

  const rank = () => take(getCompletionRank(), (reply) => (ranks.value = reply))

  async function refresh() {
    await entered
    if (refused.value) return
    half.value = '已完成'
    stale.value = false
    void take(billStatistics(), (reply) => (tiles.value = reply))
    void take(getCompletion(), (reply) => {
      months.value = reply.map(({ yearmonth, count }) => ({
        name: text(yearmonth),
        count: number(count),
      }))
    })
    void take(accepted(getSelfUserTaskCount()), ({ data }) => {
      waiting.value = text(data?.totalcount)
    })
    void rank()
  }
  onPageShow(refresh)

  function show(wanted: typeof half.value) {
    half.value = wanted
    void rank()
  }

  const ranking = computed(() => ranks.value[half.value] ?? [])

  return {
    username,
    refused,
    stale,
    refresh,
    waiting,
    tiles,
    months,
    half,
    ranking,
    show,
    download: downloadForHome,
  }
}
