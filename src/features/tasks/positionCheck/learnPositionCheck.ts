import { installUser } from '@/api/positionCheck'
import { isOk } from '@/http/mis'
import { storage, storedText } from '@/platform/storage'

/** Learns whether the reader may read away from the meter: the reading screen asks for it offline. */
export async function learnPositionCheck(): Promise<void> {
  const reply = await installUser([{ insState: 2, userNo: storedText('userno') }]).catch(() => ({}))
  if (isOk(reply) && 'data' in reply) storage.set('startcopyrange', reply.data?.length ?? 0)
}
