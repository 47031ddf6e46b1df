import { reactive } from 'vue'
import { unifyPlatApi, type MessageGroup, type MessageRecord } from '@/api/unifyPlatApi'
import { complain } from '@/common/problemText'
import { listFrom, text } from '@/common/stored'
import { useList, type List } from '@/engines/lists'
import { RequestFailed } from '@/http/failure'
import { isOk } from '@/http/mis'

const terminal = 'APP'

export async function messageGroups(): Promise<MessageGroup[]> {
  const reply = await unifyPlatApi.getNewsGroup({ terminal })
  if (!isOk(reply)) throw new RequestFailed({ data: reply })
  return listFrom(reply.data)
}

/** The messages, a tab for each group. */
export function useMessages(groups: readonly MessageGroup[]) {
  const list: List<MessageRecord> = {
    tabs: groups.map(({ label }) => text(label)),
    size: 20,
    more: 'next',
    async load({ tab, page, size }) {
      const messageSource = groups[tab]?.code
      if (!messageSource) return { rows: [] }
      const query = { keywords: '', messageSource, size, page, terminal } as const
      const { data } = await unifyPlatApi.getNewsList(query)
      const { records = [], total = 0 } = data ?? {}
      return {
        rows: records.map((record) => reactive(record)),
        ended: !records.length || page * size >= total,
      }
    },
  }
  const state = useList(list)

  const markRead = (ids: string) =>
    unifyPlatApi.getNewsRead({ ids, messageSource: groups[state.index.value].code, terminal })

  let readingAll = false

  return {
    state,

    async read(message: MessageRecord) {
      if (message.read) return
      try {
        await markRead(message.id)
        message.read = true
      } catch {
        // The dot stays, and the next opening tries again.
      }
    },

    async readAll() {
      if (readingAll || !groups.length) return
      readingAll = true
      try {
        await markRead('')
        await state.reload()
      } catch (error) {
        complain(error)
      } finally {
        readingAll = false
      }
    },
  }
}
