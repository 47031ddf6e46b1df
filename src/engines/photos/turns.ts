import { places, sender } from '@/engines/outbox'

/**
 * Lets photos that were just taken go two at a time: on a weak line they may be taken faster than they go. A browser opens
 * six lines to a server, and what finds none in time counts as lost. An upload takes three of them, so that one is left to
 * all other requests. A photo whose maker has left the phone before its turn stays: nothing comes back.
 */
export function photoTurns() {
  const inLine = places(2)
  return <R>(send: () => Promise<R>): Promise<R | undefined> => {
    const maker = sender()
    return inLine(async () => (sender() === maker ? send() : undefined))
  }
}
