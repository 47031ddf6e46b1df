import { RequestFailed } from '@/http/failure'
import { isOk, type MisReply } from '@/http/mis'
import { usePagedList, type PagedList } from './usePagedList'

/** A server's list that arrives in one reply, asked for at once. */
export function useWholeList<T, Row>(
  request: () => Promise<MisReply<T>>,
  rowsOf: (data: T | undefined) => readonly Row[],
): PagedList<Row> {
  const list = usePagedList(async () => {
    const reply = await request()
    if (!isOk(reply)) throw new RequestFailed({ data: reply })
    return { rows: rowsOf(reply.data), more: false }
  })
  void list.begin()
  return list
}
