import { fields, without } from '../parts/readingFields'
import { menu } from '../parts/readingMenu'
import type { ReadingProfile } from '../profile'
import { laterHabits } from './laterHabits'
import { wendrack } from './wendrack'

export const talquin: ReadingProfile = {
  ...wendrack,
  ...laterHabits,
  layout: {
    ...wendrack.layout,
    folded: without(without(wendrack.layout.folded, fields.ownerPhone), fields.ownerMobile),
  },
  // A meter is set to zero in the office.
  menu: wendrack.menu.filter((entry) => entry !== menu.zero && entry !== menu.cancelZero),
}
