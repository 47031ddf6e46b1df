import { installUser } from '@/api/appManage'
import { isOk } from '@/http/mis'
import { storage, storedText } from '@/platform/storage'

const names = { asc: '正序', desc: '倒序' } as const

/** The direction in which the reader wants the customers of a book; the phone remembers its name. */
export const sortDirection = {
  name: () => storedText('sortdatalist') || names.asc,
  get: () => (sortDirection.name() === names.desc ? 'desc' : 'asc') as keyof typeof names,
  flip: () => storage.set('sortdatalist', names[sortDirection.get() === 'asc' ? 'desc' : 'asc']),
}

/** Learns whether the reader may read away from the meter: the reading screen asks for it offline. */
export async function learnPositionCheck(): Promise<void> {
  const reply = await installUser([{ insState: 2, userNo: storedText('userno') }]).catch(() => ({}))
  if (isOk(reply) && 'data' in reply) storage.set('startcopyrange', reply.data?.length ?? 0)
}
