import { computed, ref, shallowRef, watch } from 'vue'
import type { MessageRecord } from '@/api/unifyPlatApi'
import { atMost } from '@/common/atMost'
import { navigation, onPageShow } from '@/platform/navigation'
import { useLastMessage } from './messages/useLastMessage'
import { waitingWork } from './waitingWork'

interface HomeCard {
  message: Pick<MessageRecord, 'subject' | 'body'>
  action?: string
  waits?: boolean
  follow(): void
}

/** So many ms the tab's entries wait at the most for the cards that stand above them. */
const PATIENCE = 700

async function cardOfWork(): Promise<HomeCard | undefined> {
  const { subject, unsaved, action } = await waitingWork()
  if (!subject) return undefined
  return {
    message: { subject, body: unsaved ? '未保存的读数不会上传' : '已保存在手机上' },
    action,
    waits: true,
    follow: () => void navigation.open('/pages/data/dataUpload'),
  }
}

/** Both tell of what waits, or both of the newest message. */
const isAlike = (one: HomeCard) => (other: HomeCard) => one.waits === other.waits

/**
 * The cards of the home tab. Its entries must not move away under a thumb: what isn't known when they come into sight
 * stands below them until the tab is opened again. Only a newer card takes the former one's place.
 */
export function useHomeCards() {
  const { last, follow } = useLastMessage()
  const answered = new Promise<void>((resolve) =>
    watch(
      () => last.state,
      (state) => state !== 'asked' && resolve(),
      { immediate: true },
    ),
  )

  const waiting = shallowRef<HomeCard>()
  const known = computed((): HomeCard[] => {
    const message = last.value
    const cards = waiting.value ? [waiting.value] : []
    return message ? [...cards, { message, follow: () => void follow(message) }] : cards
  })

  const above = shallowRef<readonly HomeCard[]>([])
  const inSight = ref(false)
  const below = computed(() =>
    inSight.value ? known.value.filter((card) => !above.value.some(isAlike(card))) : [],
  )
  watch(known, (cards) => {
    above.value = above.value.map((card) => cards.find(isAlike(card)) ?? card)
  })

  let openings = 0
  onPageShow(async () => {
    const opening = ++openings
    inSight.value = false
    const counted = cardOfWork().then((card) => void (waiting.value = card))
    await atMost(PATIENCE, Promise.allSettled([counted, answered]))
    if (opening !== openings) return
    above.value = known.value
    inSight.value = true
  })

  return { above, below, inSight }
}
