/** How far a step of longer work is, as `StepList` shows it. */
export interface StepReport {
  name: string
  state: 'waiting' | 'running' | 'done' | 'failed'
  words: string
}
