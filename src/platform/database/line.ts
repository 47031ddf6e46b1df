import { isAtRest } from '../atRest'
import { restart } from '../device'
import { inForeground, onForeground } from '../foreground'
import { LOCK } from './place'

/**
 * `waiting`: another window of the app holds the files; this one takes over when that closes.
 * `asking`: its user wants to go on here, and that window ends its work.
 * `damaged`: the file is there and can't be read.
 */
export type DatabaseState = 'opening' | 'waiting' | 'asking' | 'open' | 'damaged' | 'impossible'

/** Whether this window stands in line for the files. */
export interface Place {
  inLine: boolean
}

/** Windows ask for the files as long as they want them, and whoever has them answers each time. */
type Word = { askedAt: number } | 'here'

const SECOND = 1000
/** So many seconds a window that reloads may need until it has the files again. */
const RELOAD = 3
const PATIENCE = 10 * SECOND

const ELSEWHERE = '应用已在另一个窗口中打开。关闭那个窗口后，这里会自动继续。'
const ENDING = '请稍候，另一个窗口完成手头的工作后，这里会自动继续。'
const SILENT = '另一个窗口没有响应。请关闭那个窗口，这里会自动继续。'

/**
 * One window of the app has the files. Another one gets them when that closes, or when its user wants to go on there:
 * not while it is in the background, nor because the first one reloads.
 */
export function lineUp(
  stand: (inLine: boolean) => void,
  tell: (state: DatabaseState, problem: string) => void,
) {
  const others = new BroadcastChannel(LOCK)
  let state: DatabaseState = 'opening'
  let isOwner = false
  let inLine = true
  let free = 0
  let lastAnswer = 0
  let looks: ReturnType<typeof setInterval> | undefined

  function become(now: DatabaseState, problem: string): void {
    state = now
    tell(now, problem)
  }

  function takePlace(): void {
    const mayHave = state === 'waiting' ? free > RELOAD : true
    const now = isOwner || (inForeground() && mayHave)
    if (now !== inLine) stand((inLine = now))
  }

  function ask(): void {
    if (!inForeground()) become('waiting', ELSEWHERE)
    else if (performance.now() - lastAnswer > PATIENCE) become('waiting', SILENT)
    else others.postMessage({ askedAt: Date.now() } satisfies Word)
  }

  async function look(): Promise<void> {
    const { held } = await navigator.locks.query()
    if (isOwner) return
    free = held?.some(({ name }) => name === LOCK) ? 0 : free + 1
    if (state === 'asking') ask()
    takePlace()
  }

  /** At its first page: a form would go on with answers that the other window may have sent meanwhile. */
  function handOver(): void {
    isOwner = false // the next word finds it on its way
    void restart()
  }

  others.onmessage = ({ data }: MessageEvent<Word>) => {
    if (data === 'here') lastAnswer = performance.now()
    // A window that was frozen hears old words, maybe because its user is back.
    else if (isOwner && Date.now() - data.askedAt < 2 * SECOND) {
      others.postMessage('here' satisfies Word)
      if (isAtRest()) handOver()
    }
  }
  onForeground(takePlace)
  takePlace()

  return {
    hear(now: DatabaseState, problem: string): void {
      if (now !== 'waiting') {
        isOwner = true
        clearInterval(looks)
        become(now, problem)
      } else if (!looks) {
        looks = setInterval(look, SECOND)
        become(now, ELSEWHERE)
      }
    },

    /** The user wants to go on here. */
    takeOver(): void {
      lastAnswer = performance.now()
      become('asking', ENDING)
      void look()
    },
  }
}
