import { unifyPlatApi } from '@/api/unifyPlatApi'
import { useReply } from '../useReply'
import { operate } from './messageAction'

/** The newest message, to be read and followed from the home tab. */
export function useLastMessage() {
  const last = useReply(() => unifyPlatApi.getLastNews({ terminal: 'APP' }))

  async function follow() {
    const message = last.value
    if (!message) return
    const { id: ids, messageSource } = message
    try {
      await unifyPlatApi.getNewsRead({ ids, messageSource, terminal: 'APP' })
    } catch {
      return // it stays unread, to be followed later
    }
    await operate(message)
  }

  return { last, follow }
}
