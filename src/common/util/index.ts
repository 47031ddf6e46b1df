export * from './dates'
export * from './getFeeList'
export * from './gps'
export * from './pickers'
export * from './texts'
/** Shows a page's title in the bar of the app that hosts this one. */
export { hostTitle as setTitle } from '@/platform/device'
