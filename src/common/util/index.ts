import { messenger } from '@/platform/messenger'

/** Small helpers that other programs take from here, too: their names and arguments stay. */
export * from '../fees/getFeeList'
export * from './dates'
export * from './gps'
export * from './pickers'
export * from './texts'
export const { setTitle } = messenger
