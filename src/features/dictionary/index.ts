/** The download of the dictionary: the coded values, and what else the app needs to work without a network. */
export { completeDictionary } from './complete'
export { dictionariesOf, downloadDictionaries } from './dictionaryDownload'
export { feeParameters, renewKinds } from './dictionarySteps'
