/** Values for the page to open. They are never encoded by the caller; absent ones are left out. */
export type PageQuery = Record<string, string | number | boolean | null | undefined>

export interface Place {
  /** With a leading "/". */
  path: string
  query: Record<string, string>
}

/** Reads an address, which may carry a query of its own, and lays the given values over it. */
export function placeOf(address: string, values: PageQuery = {}): Place {
  const mark = address.indexOf('?')
  const path = mark < 0 ? address : address.slice(0, mark)
  const query = mark < 0 ? {} : readQuery(address.slice(mark + 1))
  for (const [name, value] of Object.entries(values)) {
    if (value !== undefined && value !== null) query[name] = String(value)
  }
  return { path: path.startsWith('/') ? path : `/${path}`, query }
}

export function addressOf({ path, query }: Place): string {
  const pairs = Object.entries(query).map((pair) => pair.map(encodeURIComponent).join('='))
  return pairs.length ? `${path}?${pairs.join('&')}` : path
}

// URLSearchParams would turn the "+" of a phone number or a Base64 text into a space.
function readQuery(text: string): Record<string, string> {
  const pairs = text.split('&').filter(Boolean)
  return Object.fromEntries(
    pairs.map((pair) => {
      const equals = pair.indexOf('=')
      return equals < 0
        ? [decoded(pair), '']
        : [decoded(pair.slice(0, equals)), decoded(pair.slice(equals + 1))]
    }),
  )
}

/** Servers also send addresses that were never encoded: a lone "%" then stands for itself. */
function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}
