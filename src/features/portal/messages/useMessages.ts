import { reactive, ref, shallowRef } from 'vue'
import { unifyPlatApi, type MessageGroup, type MessageRecord } from '@/api/unifyPlatApi'
import { problemText } from '@/common/problemText'
import { usePagedList } from '@/common/usePagedList'
import { isOk } from '@/http/mis'
import { toast } from '@/platform/dialogs'
import { getNotcieConfig } from './messageRoutes'

const terminal = 'APP'
const size = 20

/** The messages page: one list a group, loaded page by page. */
export function useMessages() {
  const groups = shallowRef<MessageGroup[]>([])
  const messageSource = ref('')

  const messages = usePagedList<MessageRecord>(async (page, before) => {
    if (!groups.value.length) await loadGroups()
    const source = messageSource.value
    if (!source) return { rows: [], more: false }
    const query = { keywords: '', messageSource: source, size, page, terminal } as const
    const { data } = await unifyPlatApi.getNewsList(query)
    const { records = [], total = 0 } = data ?? {}
    const more = records.length > 0 && before.length + records.length < total
    return { rows: records.map((record) => reactive(record)), more }
  })

  /** Part of the first page: what fails here can be tried again like any page. */
  async function loadGroups() {
    const reply = await unifyPlatApi.getNewsGroup({ terminal })
    if (!isOk(reply)) throw new Error('No message groups')
    groups.value = reply.data ?? []
    messageSource.value = groups.value[0]?.code ?? ''
  }

  async function begin(source: string) {
    messageSource.value = source
    await messages.begin()
  }

  async function read(message: MessageRecord) {
    if (message.read) return
    try {
      await markRead(message.id)
      message.read = true
    } catch {
      // The dot stays, and the next opening tries again.
    }
  }

  async function readAll() {
    if (!messageSource.value) return
    try {
      await markRead('')
    } catch (error) {
      return toast(problemText(error))
    }
    await messages.begin()
  }

  function markRead(ids: string): Promise<unknown> {
    const request = { ids, messageSource: messageSource.value, terminal }
    return unifyPlatApi.getNewsRead(request)
  }

  void getNotcieConfig()
  void messages.begin()
  return { groups, messageSource, messages, begin, read, readAll }
}
