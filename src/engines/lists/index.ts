/** Rows from a server or from the phone: loaded, searched, chosen, opened. `view/ListPage.vue` shows them. */
export type { CardContent, CardLine, CardTag } from './card'
export { fromGroups, type Group } from './fromGroups'
export { answerOf } from './fromServer'
export { fromTable, type ListRow, type TableRows, type TableTab } from './fromTable'
export type { Ask, List, Opening, Search, Searched, SearchField } from './list'
export { useChosen, type Choice } from './useChosen'
export { useList, type ListState } from './useList'
export { useRows, type Answer } from './useRows'
