import { reactive, ref, shallowRef } from 'vue'
import { unifyPlatApi, type MessageGroup, type MessageRecord } from '@/api/unifyPlatApi'
import { usePagedList } from '@/common/usePagedList'
import { getNotcieConfig } from './messageRoutes'

const terminal = 'APP'
const size = 20

/** The messages page: one list a group, loaded page by page. */
export function useMessages() {
  const groups = shallowRef<MessageGroup[]>([])
  const messageSource = ref('')

  const messages = usePagedList<MessageRecord>(async (page, before) => {
    const source = messageSource.value
    if (!source) return { rows: [], more: false }
    const query = { keywords: '', messageSource: source, size, page, terminal } as const
    const { data } = await unifyPlatApi.getNewsList(query)
    const { records = [], total = 0 } = data.data ?? {}
    const more = records.length > 0 && before.length + records.length < total
    return { rows: records.map((record) => reactive(record)), more }
  })

  async function begin(source: string) {
    messageSource.value = source
    await messages.begin()
  }

  async function read(message: MessageRecord) {
    if (message.read) return
    if (await markRead(message.id)) message.read = true
  }

  async function readAll() {
    if (messageSource.value && (await markRead(''))) await messages.begin()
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
    await begin(groups.value[0]?.code ?? '')
  }

  void open()
  return { groups, messageSource, messages, begin, read, readAll }
}
