let table: Map<string, [number, number]> | undefined

/** Browsers read GBK but don't write it, so the table is what they read, turned around. */
function buildTable() {
  const pairs: [number, number][] = []
  for (let lead = 0x81; lead <= 0xfe; lead++)
    for (let trail = 0x40; trail <= 0xfe; trail++) if (trail !== 0x7f) pairs.push([lead, trail])

  const lines = Uint8Array.from(pairs.flatMap((pair) => [...pair, 0x0a]))
  const characters = new TextDecoder('gbk').decode(lines).split('\n')
  const found = new Map<string, [number, number]>()
  pairs.forEach((pair, index) => {
    const character = characters[index]
    const readable = character.length === 1 && character !== '\ufffd'
    if (readable && !found.has(character)) found.set(character, pair)
  })
  return found
}

/** The text's bytes in GBK, which receipt printers expect. A character that GBK lacks becomes "?". */
export function gbk(text: string): number[] {
  table ??= buildTable()
  const known = table
  return Array.from(text.replaceAll('¥', '￥')).flatMap((character) => {
    const code = character.codePointAt(0)!
    return code < 0x80 ? [code] : (known.get(character) ?? [0x3f])
  })
}
