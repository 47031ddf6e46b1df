/** One request, one answer. Knows no server and never rejects. */

export interface HttpRequest {
  url: string
  method: string
  header: Record<string, string>
  body?: BodyInit
  /** Added to the address, encoded. */
  query?: URLSearchParams
  /** Text that is JSON arrives parsed; `arraybuffer` gives the raw bytes. */
  responseType?: 'text' | 'arraybuffer'
  timeout?: number
  /** 0 to 1: of the upload when there is a body, else of the download. */
  onProgress?(share: number): void
}

export interface HttpAnswer {
  /** Absent when no reply came; `errMsg` then says why. */
  statusCode?: number
  data: unknown
  header: Record<string, string>
  errMsg?: string
}

const TIMEOUT = 60_000
const RESERVED_HEADERS = new Set(['connection', 'accept-encoding']) // a browser sets them itself

export async function send(request: HttpRequest): Promise<HttpAnswer> {
  const sent = { ...request, url: addressOf(request), header: sendable(request.header) }
  try {
    return await (request.onProgress ? sendWatched(sent) : sendPlain(sent))
  } catch (error) {
    const late = error instanceof DOMException && error.name === 'TimeoutError'
    const reason = late ? 'timeout' : String(error)
    return { data: undefined, header: {}, errMsg: `request:fail ${reason}` }
  }
}

/** An address as the settings name it ("/business/") made whole with the app's own origin. */
export function absoluteUrl(address: string): string {
  const base = typeof document === 'undefined' ? 'http://localhost/' : document.baseURI
  return new URL(address, base).href
}

async function sendPlain(request: HttpRequest): Promise<HttpAnswer> {
  const response = await fetch(request.url, {
    method: request.method,
    headers: request.header,
    body: request.body,
    signal: AbortSignal.timeout(request.timeout ?? TIMEOUT),
  })
  const raw = request.responseType === 'arraybuffer'
  return {
    statusCode: response.status,
    data: raw ? await response.arrayBuffer() : parsed(await response.text()),
    header: Object.fromEntries(response.headers),
  }
}

// fetch can't tell how much of a body has left the phone.
function sendWatched(request: HttpRequest): Promise<HttpAnswer> {
  return new Promise((resolve, reject) => {
    const http = new XMLHttpRequest()
    http.open(request.method, request.url)
    http.timeout = request.timeout ?? TIMEOUT
    http.responseType = request.responseType ?? 'text'
    for (const [name, value] of Object.entries(request.header)) http.setRequestHeader(name, value)
    const watched = request.body ? http.upload : http
    watched.onprogress = ({ lengthComputable, loaded, total }: ProgressEvent) => {
      if (lengthComputable && total > 0) request.onProgress?.(loaded / total)
    }
    http.onreadystatechange = () => {
      if (!request.body && http.readyState === http.HEADERS_RECEIVED) request.onProgress?.(0)
    }
    http.ontimeout = () => reject(new DOMException('timeout', 'TimeoutError'))
    http.onerror = () => reject(new Error('network'))
    http.onload = () =>
      resolve({
        statusCode: http.status,
        data: http.responseType === 'arraybuffer' ? http.response : parsed(http.responseText),
        header: headersOf(http.getAllResponseHeaders()),
      })
    http.send(request.body as XMLHttpRequestBodyInit | undefined)
  })
}

function addressOf({ url, query }: HttpRequest): string {
  const added = query?.toString()
  return added ? url + (url.includes('?') ? '&' : '?') + added : url
}

function sendable(header: Record<string, string>): Record<string, string> {
  return Object.fromEntries(
    Object.entries(header)
      .filter(([name]) => !RESERVED_HEADERS.has(name.toLowerCase()))
      .map(([name, value]) => [name, headerBytes(value)]),
  )
}

// A header holds bytes: a browser refuses "张三" as it stands, so its UTF-8 bytes go one by one.
function headerBytes(value: string): string {
  return String.fromCharCode(...new TextEncoder().encode(value))
}

function headersOf(lines: string): Record<string, string> {
  const header: Record<string, string> = {}
  for (const line of lines.split(/\r?\n/)) {
    const colon = line.indexOf(':')
    if (colon > 0) header[line.slice(0, colon).toLowerCase()] = line.slice(colon + 1).trim()
  }
  return header
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}
