import { ref } from 'vue'
import { usePagedList } from '@/common/usePagedList'
import { RequestFailed } from '@/http/failure'
import { isOk, type MisReply } from '@/http/mis'

const pageNum = 20

interface Settings<Row> {
  request(search: string, page: { page: number; pageNum: number }): Promise<MisReply<Row[]>>
  /** Tells the user that the server found nothing or refused. */
  nothing(reply: MisReply): void
  arrived?(): void
}

/** A list of what the reader earns, which can be searched. */
export function usePayList<Row>({ request, nothing, arrived }: Settings<Row>) {
  const typed = ref('')
  let search = ''

  const list = usePagedList<Row>(async (page) => {
    const reply = await request(search, { page, pageNum })
    const rows = (isOk(reply) && reply.data) || []
    if (rows.length) arrived?.()
    else nothing(reply)
    if (!isOk(reply)) throw new RequestFailed({ data: reply })
    return { rows, more: rows.length === pageNum }
  })

  function query() {
    search = typed.value
    void list.begin()
  }

  query()
  return { typed, list, query }
}
