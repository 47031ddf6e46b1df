/** What the work gives, or undefined when it takes longer. The work itself goes on. */
export function atMost<T>(ms: number, work: Promise<T>): Promise<T | undefined> {
  let timer: ReturnType<typeof setTimeout>
  const limit = new Promise<undefined>(
    (resolve) => (timer = setTimeout(() => resolve(undefined), ms)),
  )
  return Promise.race([work, limit]).finally(() => clearTimeout(timer))
}
