/** Labels and values that are only read. `view/RecordLines.vue` shows them. */
export { exchange, linesOf, valueOf, type Actions, type Field, type Line } from './fields'
