/** The members of `from` that `names` lists, in the order of the list. */
export function pick<T extends object, const K extends keyof T>(
  from: T,
  names: readonly K[],
): Pick<T, K> {
  return Object.fromEntries(names.map((name) => [name, from[name]])) as Pick<T, K>
}
