/** Coded values for the whole app: fetched, looked up and spelled out in one place. */
export { dictionary, workflowDictionary } from './dictionary'
export type { DictionaryKind } from './dictionaryKinds'
export {
  afterNone,
  findEntry,
  optionsOf,
  spellName,
  spellOut,
  type Coded,
  type Option,
} from './entries'
