import { ref, shallowRef } from 'vue'
import { unifyPlatApi, type MessageGroup, type MessageRecord } from '@/api/unifyPlatApi'
import { getNotcieConfig } from './messageRoutes'

const terminal = 'APP'
const size = 20

/** The messages page: one list a group, loaded page by page. */
export function useMessages() {
  const groups = shallowRef<MessageGroup[]>([])
  const messageSource = ref('')
  const messages = ref<MessageRecord[]>([])
  const status = ref<'loading' | 'nomore'>('nomore')
  const settled = ref(false)
  let page = 1
  let latest = 0 // a page that arrives after the list was begun anew belongs to nobody
  let asking = false

  async function loadPage() {
    const turn = latest
    asking = true
    try {
      const query = {
        keywords: '',
        messageSource: messageSource.value,
        size,
        page,
        terminal,
      } as const
      const { data } = await unifyPlatApi.getNewsList(query)
      if (turn !== latest) return
      const { records = [], total = 0 } = data.data ?? {}
      messages.value.push(...records)
      status.value = records.length && messages.value.length < total ? 'loading' : 'nomore'
    } catch {
      if (turn === latest && page > 1) page-- // the same page is asked for again
    } finally {
      if (turn === latest) {
        asking = false
        settled.value = true
      }
    }
  }

  async function begin(source: string) {
    latest++
    messageSource.value = source
    messages.value = []
    status.value = 'nomore'
    settled.value = false
    page = 1
    await loadPage()
  }

  async function more() {
    if (status.value !== 'loading' || asking) return
    page++
    await loadPage()
  }

  async function read(message: MessageRecord) {
    if (message.read) return
    if (await markRead(message.id)) message.read = true
  }

  async function readAll() {
    if (messageSource.value && (await markRead(''))) await begin(messageSource.value)
  }

  function markRead(ids: string): Promise<boolean> {
    const request = { ids, messageSource: messageSource.value, terminal }
    return unifyPlatApi.getNewsRead(request).then(
      () => true,
      () => false,
    )
  }

  async function open() {
    void getNotcieConfig()
    try {
      const { data } = await unifyPlatApi.getNewsGroup({ terminal })
      if (Number(data.code) === 200) groups.value = data.data ?? []
    } catch {
      // Without groups the page is empty.
    }
    const [first] = groups.value
    if (first) await begin(first.code)
    else settled.value = true
  }

  void open()
  return { groups, messageSource, messages, status, settled, begin, more, read, readAll }
}
