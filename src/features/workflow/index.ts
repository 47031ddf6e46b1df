/** Bills of the workflow engine, for the features that build on them. */
export { decisionOn, send } from './bill/decision'
export { captioned, columnValues, openBill, type BillQuery, type OpenBill } from './bill/openBill'
export { handedOver, handOver, takeBack, type HandedOver } from './handOver'
export { billBadge, billCard, type BillLines } from './lists/billCard'
export { billFields } from './lists/toDoBills'
export { householdRecord, householdRow, membersOf, type KeptHousehold } from './offline/households'
export { forgetBill } from './offline/keptBill'
export { offlineWork, sendHouseholds } from './offline/outboxes'
