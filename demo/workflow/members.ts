/** Who asks, as most requests tell it. */
export const asker = { userno: 'filled', ltdno: 'text' } as const

/** A bill at its step. */
export const atStep = { billno: 'filled', processid: 'filled' } as const
