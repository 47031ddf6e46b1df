/** Every utility that the app can be built for, also those that have no settings of their own. */
export const editions = [
  'brevalin',
  'brodmere',
  'danvick',
  'drossard',
  'dudeduvedu',
  'ferrant',
  'gandrevik',
  'halvenoreg',
  'halvenorline',
  'halvenorsw',
  'imbrel',
  'korvel',
  'lantero',
  'morvane',
  'mostrel',
  'myrthal',
  'nembra',
  'orsella',
  'ostrevan',
  'pirrowe',
  'quarnis',
  'selvorn',
  'sorveth',
  'talquin',
  'tarvish',
  'ulvasso',
  'vantrel',
  'wendrack',
] as const

export type Edition = (typeof editions)[number]

/** Refuses a name that isn't in the list: a misspelt utility would get the usual settings without a word. */
export function editionNamed(name: string): Edition {
  const known = editions.find((edition) => edition === name)
  if (known) return known
  throw new Error(`Unknown edition "${name}". src/config/editions.ts has: ${editions.join(', ')}`)
}
