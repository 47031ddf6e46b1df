import type { ReadingProfile } from '../profile'
import { laterHabits } from './laterHabits'
import { mostrel } from './mostrel'

export const gandrevik: ReadingProfile = { ...mostrel, ...laterHabits }
