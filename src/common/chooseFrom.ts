import { chooseOne } from '@/platform/dialogs'

/** Lets the user pick one of several things by its name; gives nothing when he picks none. */
export async function chooseFrom<T>(
  choices: readonly T[],
  nameOf: (choice: T) => string,
  title?: string,
): Promise<T | undefined> {
  const chosen = await chooseOne(choices.map(nameOf), title)
  return chosen === undefined ? undefined : choices[chosen]
}
