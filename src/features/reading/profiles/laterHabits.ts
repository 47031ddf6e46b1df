import { edits } from '../parts/customerEdits'
import type { ReadingProfile } from '../profile'
import { commonProfile } from './commonProfile'

/** What the younger screens do otherwise than those whose rules they took over. */
export const laterHabits = {
  // An arrow brings no memo of the previous period.
  memo: { ...commonProfile.memo, walkedTo: 'own' },
  // The office isn't told the old number, and a contact's isn't kept on the phone.
  edits: {
    mobileNumber: { ...edits.mobileNumber, old: 'empty' },
    contactPhone: { ...edits.contactPhone, old: 'empty', serverOnly: true },
  },
} satisfies Partial<ReadingProfile>
