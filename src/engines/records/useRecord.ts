import { shallowReactive } from 'vue'
import { isHopeless, loadProblem } from '@/common/problemText'

export interface RecordState<Row> {
  /** Undefined until it is there. */
  row?: Row
  /** Why it didn't come, in words for the user. */
  problem: string
  /** Asking again won't bring it. */
  hopeless: boolean
  /** Settles when the record or the problem is there. */
  reload(): Promise<void>
}

/** One record, loaded at once and whenever the page wants it anew. What is on the screen stays until then. */
export function useRecord<Row>(load: () => Promise<Row>): RecordState<Row> {
  let turn = 0 // counts the questions: an answer to any but the last is dropped

  const state: RecordState<Row> = shallowReactive({
    problem: '',
    hopeless: false,
    async reload() {
      const mine = ++turn
      state.problem = ''
      try {
        const row = await load()
        if (mine === turn) state.row = row
      } catch (error) {
        if (mine !== turn) return
        state.hopeless = isHopeless(error)
        state.problem = loadProblem(error)
      }
    },
  })
  void state.reload()
  return state
}
