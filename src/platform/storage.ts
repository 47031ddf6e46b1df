/** Small lasting values by key. A value comes back with the type that it went in with. */

const PREFIX = 'velmora.' // hosted pages of the same origin keep values of their own

export class StorageFullError extends Error {
  constructor(readonly key: string) {
    super('本机存储空间不足，请清理后重试')
    this.name = 'StorageFullError'
  }
}

// Outside a browser (unit tests) the values live as long as the process.
const area: Pick<Storage, 'getItem' | 'setItem' | 'removeItem' | 'key' | 'length'> =
  typeof document === 'undefined' ? createMemoryArea() : window.localStorage

export const storage = {
  get<T = unknown>(key: string): T | undefined {
    const stored = area.getItem(PREFIX + key)
    return stored === null ? undefined : (JSON.parse(stored) as T)
  },

  /** `undefined` leaves the key without a value. On a full phone this throws and the old value stays. */
  set(key: string, value: unknown): void {
    if (value === undefined) return storage.remove(key)
    try {
      area.setItem(PREFIX + key, JSON.stringify(value))
    } catch (error) {
      const full = error instanceof DOMException && error.name === 'QuotaExceededError'
      throw full ? new StorageFullError(key) : error
    }
  },

  /** For notes that no work may fail for. A full phone keeps the old one. */
  remember(key: string, value: unknown): void {
    try {
      storage.set(key, value)
    } catch (error) {
      console.debug(key, error)
    }
  },

  remove(key: string): void {
    area.removeItem(PREFIX + key)
  },

  /** Hears of each change that another window of the app makes. */
  onChangeElsewhere(key: string, run: () => void): void {
    addEventListener('storage', (change) => change.key === PREFIX + key && run())
  },

  keys(): string[] {
    return Array.from({ length: area.length }, (_, index) => area.key(index) ?? '')
      .filter((key) => key.startsWith(PREFIX))
      .map((key) => key.slice(PREFIX.length))
  },
}

/** The value as text; '' when the key holds nothing. */
export function storedText(key: string): string {
  const value = storage.get(key)
  return value === undefined || value === null ? '' : String(value)
}

function createMemoryArea() {
  const values = new Map<string, string>()
  return {
    getItem: (key: string) => values.get(key) ?? null,
    setItem: (key: string, value: string) => void values.set(key, value),
    removeItem: (key: string) => void values.delete(key),
    key: (index: number) => [...values.keys()][index] ?? null,
    get length() {
      return values.size
    },
  }
}
