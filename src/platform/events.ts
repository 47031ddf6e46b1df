type Listener = (value: never) => void

const listeners = new Map<string, Set<Listener>>()

/** Events between pages, by name. Who listens ends it with the function that `on` returns. */
export const events = {
  emit(name: string, value?: unknown): void {
    // A copy, because a listener may take itself off while it runs.
    for (const run of [...(listeners.get(name) ?? [])]) run(value as never)
  },
  on<T = unknown>(name: string, run: (value: T) => void): () => void {
    const named = listeners.get(name) ?? new Set()
    listeners.set(name, named.add(run))
    return () => void named.delete(run)
  },
}
