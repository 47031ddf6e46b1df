type Kind = 'text' | 'filled' | 'number' | 'uuid' | 'list' | 'record' | 'any'

/**
 * The members that a body must have. "text" may be empty, "filled" may not; a "?" at the end marks
 * a member that may be absent. A list in brackets holds records of that shape. The name "*" lets in
 * members that aren't named here.
 */
export type Fields = { [name: string]: Kind | `${Kind}?` | [Fields] }

/** A whole body: a record, or a list of records or of plain values. */
export type Shape = Fields | [Fields | Kind]

const numeric = /^-?\d+(\.\d+)?$/
const uuid = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i

/** What a strict server finds wrong with a body, in its own words; undefined when all is well. */
export function complaint(body: unknown, fields: Shape): string | undefined {
  if (Array.isArray(fields)) return listComplaint(body, fields[0], '请求体')
  if (typeof body !== 'object' || body === null || Array.isArray(body)) return '请求体不是对象'
  const record = body as Record<string, unknown>
  const unknown = '*' in fields ? undefined : Object.keys(record).find((name) => !(name in fields))
  if (unknown !== undefined) return `未知参数 ${unknown}`
  for (const [name, wanted] of Object.entries(fields)) {
    const found = memberComplaint(name, record[name], wanted)
    if (found) return found
  }
}

function memberComplaint(name: string, value: unknown, wanted: Fields[string]) {
  if (Array.isArray(wanted)) return listComplaint(value, wanted[0], name)
  const kind = wanted.replace('?', '') as Kind
  if (value === undefined) return wanted.endsWith('?') ? undefined : `缺少参数 ${name}`
  if (value === 'undefined' || value === 'null' || value === 'NaN') return `参数 ${name} 的值无效`
  if (!fits(value, kind)) return `参数 ${name} 格式不正确`
}

function listComplaint(value: unknown, fields: Fields | Kind, name: string): string | undefined {
  if (!Array.isArray(value)) return `${name} 不是列表`
  for (const [index, entry] of value.entries()) {
    const found =
      typeof fields === 'string' ? memberComplaint('值', entry, fields) : complaint(entry, fields)
    if (found) return `${name} 第${index + 1}条：${found}`
  }
}

function fits(value: unknown, kind: Kind): boolean {
  const plain = typeof value === 'string' || typeof value === 'number'
  switch (kind) {
    case 'text':
      return plain || value === null
    case 'filled':
      return plain && value !== ''
    case 'number':
      return plain && numeric.test(String(value))
    case 'uuid':
      return plain && uuid.test(String(value))
    case 'list':
      return Array.isArray(value)
    case 'any':
      return true
    case 'record':
      return typeof value === 'object' && value !== null && !Array.isArray(value)
  }
}
