/** Rows from a server or from the phone: loaded, searched, opened. `view/ListPage.vue` shows them. */
export type { CardContent, CardLine, CardTag } from './card'
export { answerOf } from './fromServer'
export { fromTable, type ListRow, type TableTab } from './fromTable'
export type { Ask, List, Opening, Search, Searched, SearchField } from './list'
export { useList } from './useList'
export { useRows, type Answer } from './useRows'
