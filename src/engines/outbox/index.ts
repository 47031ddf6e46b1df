/** What waits on the phone for a server: kinds of rows, and rounds that take them there. */
export { aloneWith, places } from './alone'
export { doubtsOf } from './doubts'
export { exceptNamed, whole, type PacketAnswer } from './answer'
export { askToGiveUp } from './giveUp'
export { outbox, type Outbox, type Progress } from './outbox'
export type { Outgoing } from './outgoing'
export { awaitedWords, leftBehind, round, type StepReport } from './round'
export { refusalOf, sender, type Sent } from './run'
