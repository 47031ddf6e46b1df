/** Coded values for the whole app: looked up and spelled out in one place. `features/dictionary` brings them. */
export { dictionary, workflowDictionary } from './dictionary'
export type { DictionaryKind } from './dictionaryKinds'
export {
  afterNone,
  findEntry,
  optionsOf,
  spellName,
  spellOut,
  type Coded,
  type DictionaryEntry,
  type Option,
} from './entries'
