import { unifyPlatApi, type MessageRecord } from '@/api/unifyPlatApi'
import { complain } from '@/common/problemText'
import { navigation } from '@/platform/navigation'
import { useReply } from '../useReply'
import { operate } from './messageAction'

/** The newest message, to be read and followed from the home tab. */
export function useLastMessage() {
  const last = useReply(() => unifyPlatApi.getLastNews({ terminal: 'APP' }), undefined, {
    everyShow: true,
    // If there is no message, the server may send an empty record or list.
    shown: (message) => (message?.subject || message?.body ? message : undefined),
  })

  let following = false // a second tap would open the same page once more

  async function follow(message: MessageRecord) {
    if (following) return
    const { id: ids, messageSource } = message
    const page = navigation.current()
    following = true
    try {
      await unifyPlatApi.getNewsRead({ ids, messageSource, terminal: 'APP' })
      if (navigation.current() === page) await operate(message)
      // By his return the next one has taken its place. What led nowhere can still be read.
      if (navigation.current() !== page) void last.load()
    } catch (error) {
      complain(error) // it stays unread, to be followed later
    } finally {
      following = false
    }
  }

  return { last, follow }
}
