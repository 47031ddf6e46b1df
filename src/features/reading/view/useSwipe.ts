import { endWord } from '@/platform/cursor'
import type { ReadingSession } from '../session'

/** A shorter way is the tremble of a tap. */
const LEAST_WAY = 48

/** Touch listeners for the record: the finger pulls the next customer in from the side. */
export function useSwipe(session: ReadingSession) {
  if (!session.profile.walk.swipe) return {}
  let start: Touch | undefined
  /** By the events' own clock: a busy phone hears of them late. */
  let startedAt = 0

  return {
    touchstart({ touches, timeStamp }: TouchEvent) {
      start = touches.length === 1 ? touches[0] : undefined
      startedAt = timeStamp
    },
    touchend({ changedTouches: [end], timeStamp }: TouchEvent) {
      if (!start) return
      const [x, y] = [end.clientX - start.clientX, end.clientY - start.clientY]
      start = undefined
      if (Math.abs(x) < LEAST_WAY || Math.abs(x) < Math.abs(y) * 2) return
      endWord()
      void session.walk.swipe(x > 0 ? 'back' : 'forward', timeStamp - startedAt)
    },
  }
}
