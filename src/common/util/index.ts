import { messenger } from '@/platform/messenger'

export * from './dates'
export * from './getFeeList'
export * from './gps'
export * from './pickers'
export * from './texts'
export const { setTitle } = messenger
