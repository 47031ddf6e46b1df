// form/       what is filled in about a bill, or to begin one
// bill/       the open bill: what it shows, its menu, its buttons. `sendNow.ts`: what these decide goes out at once
// offline/    what the phone keeps of bills and households. `keepAndSend.ts`: what a form decides waits there until it can go
// lists/      the bills that wait, are done or are on their way
// decisions/  what was sent about a bill. `mayGoOut.ts` tells whether a decision may go out
// map/        the bills that wait, on a map
// entry/      how users come in by the web edition's addresses
//
// Imports go down this list.

/** Bills of the workflow engine, for the features that build on them. */
export { billFiles, billLines } from './bill/billLines'
export { unbuiltHouseholds } from './bill/construction'
export { decisionOn, sendNow } from './bill/sendNow'
export {
  billKey,
  captioned,
  columnValues,
  emptyBill,
  openBill,
  type BillQuery,
  type OpenBill,
} from './bill/openBill'
export { showPoint } from './bill/billPlace'
export { photosOnServer } from './billColumns'
export { noteSent } from './decisions/justSent'
export { isHandled } from './decisions/mayGoOut'
export {
  billQuery,
  handedOver,
  handOver,
  openedBill,
  forgetHandedOver,
  type HandedOver,
} from './handOver'
export { billBadge, billCard, type BillLines } from './lists/billCard'
export { ownFlows, stepsOf } from './lists/flows'
export { taskTypes } from './lists/otherBills'
export { billFields } from './lists/toDoBills'
export {
  householdKey,
  householdKeys,
  householdKeySql,
  householdRecord,
  householdRow,
  isHousehold,
  membersOf,
  type KeptHousehold,
} from './offline/householdRows'
export { KEPT } from './offline/keepAndSend'
export { forgetBill } from './offline/keptBill'
export { unsentWork } from './offline/keptBills'
export { allUnsent } from './offline/waiting'
export { renewed } from './offline/mirror'
export {
  builtElsewhereAs,
  households,
  isNeededByDecision,
  offlineWork,
  sendHouseholds,
} from './offline/billOutboxes'
export { builtAtEngine } from './offline/engineBills'
export { deleteKeptBills, sendAll } from './offline/sendAll'
