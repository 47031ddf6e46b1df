import type { HttpRequest } from '@/platform/http'

const FORM = 'application/x-www-form-urlencoded'
const JSON_TYPE = 'application/json;charset=UTF-8'

export interface Content {
  method?: string
  header?: Record<string, string>
  data?: unknown
}

/** Puts the members where the method and the content type want them: the address, a form or a JSON text. */
export function encodeBody({
  method,
  header = {},
  data,
}: Content): Pick<HttpRequest, 'header' | 'query' | 'body'> {
  if (method === 'GET') return { header, query: formFields(data) }
  const type = header['Content-Type'] ?? JSON_TYPE
  const typed = { ...header, 'Content-Type': type }
  if (type.startsWith(FORM)) return { header: typed, body: formFields(data).toString() }
  return { header: typed, body: typeof data === 'string' ? data : JSON.stringify(data) }
}

/** Members without a value are left out; records and lists go as JSON text. */
function formFields(data: unknown): URLSearchParams {
  const fields = new URLSearchParams()
  for (const [name, value] of Object.entries(data ?? {})) {
    if (value === undefined) continue
    fields.append(
      name,
      typeof value === 'object' && value ? JSON.stringify(value) : String(value ?? ''),
    )
  }
  return fields
}
