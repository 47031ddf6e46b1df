/**
 * The parameters of a whole page address, those before the page's path and those behind it. Escapes of "/", "=", "&"
 * and their like stay as they are; what stands behind a second "=" is dropped.
 */
export function getRequestParams(address: string): Record<string, string> {
  const mark = address.indexOf('?')
  if (mark < 0) return {}
  const pieces = address
    .slice(mark + 1)
    .split(/&|#[^?&]*\??/)
    .filter(Boolean)
  return Object.fromEntries(
    pieces.map((piece) => {
      const [name, value = ''] = piece.split('=')
      return [name, decoded(value)]
    }),
  )
}

function decoded(value: string): string {
  try {
    return decodeURI(value)
  } catch {
    return value // a lone "%" stands for itself
  }
}
