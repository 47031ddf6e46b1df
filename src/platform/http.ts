import { countedRequest, stepped } from './atRest'
import { compareClock } from './clock'

/** One request, one answer. Knows no server and never rejects. */

export interface HttpRequest {
  url: string
  method: string
  header: Record<string, string>
  body?: XMLHttpRequestBodyInit
  /** Added to the address, encoded. */
  query?: URLSearchParams
  /** Text that is JSON arrives parsed; `arraybuffer` gives the raw bytes. */
  responseType?: 'text' | 'arraybuffer'
  /** In milliseconds. Only the time counts in which nothing can be moving: a slow line may take as long as it needs. */
  timeout?: number
  /** A second one would do harm: see `numberOf`. */
  once?: boolean
  /** 0 to 1: of the upload when there is a large body, else of the download. */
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
/** So many bytes the phone takes from the page at once, to send them on at the pace of the line. */
const HELD_BACK = 4_000_000
const SLOWEST = 5 // bytes in a millisecond
/** Only larger bodies are watched on their way: for that the browser first asks a server elsewhere for its leave. */
const LARGE = 50_000
const RESERVED_HEADERS = new Set(['connection', 'accept-encoding']) // a browser sets them itself

export async function send(request: HttpRequest): Promise<HttpAnswer> {
  const header = { ...sendable(request.header), ...numberOf(request) }
  const sent = { ...request, url: addressOf(request), header }
  try {
    return await countedRequest(exchange(sent))
  } catch (error) {
    const late = error instanceof DOMException && error.name === 'TimeoutError'
    const reason = late ? 'timeout' : String(error)
    return { data: undefined, header: {}, errMsg: `request:fail ${reason}` }
  }
}

/**
 * A browser whose line breaks sends a request again by itself. By its number the app's own web server turns the second
 * one away, which counts as no answer: docs/nginx.conf. Servers elsewhere may not allow such a header.
 */
function numberOf({ once, url }: HttpRequest): Record<string, string> {
  const isElsewhere = new URL(absoluteUrl(url)).origin !== new URL(absoluteUrl('')).origin
  return !once || isElsewhere
    ? {}
    : { 'X-Once': crypto.getRandomValues(new Uint32Array(3)).join('') }
}

/** An address as the settings name it ("/business/") made whole with the app's own origin. */
export function absoluteUrl(address: string): string {
  const base = typeof document === 'undefined' ? 'http://localhost/' : document.baseURI
  return new URL(address, base).href
}

/** Whether the browser lets this page send requests over a protocol ("http:"): one from HTTPS calls no other. */
export const canCall = (protocol: string): boolean =>
  protocol === 'https:' || new URL(absoluteUrl('')).protocol !== 'https:'

// Not with fetch, which can't tell how much of a body has left the phone.
function exchange(request: HttpRequest): Promise<HttpAnswer> {
  const {
    method,
    url,
    header,
    body,
    responseType = 'text',
    timeout = TIMEOUT,
    onProgress,
  } = request
  return new Promise((resolve, reject) => {
    const http = new XMLHttpRequest()
    let silence: ReturnType<typeof setTimeout>
    /** `given` counts the bytes that the phone has taken: the last of them may still be waiting in it. */
    const moved = (given = 0) => {
      stepped()
      clearTimeout(silence)
      const onTheWay = Math.min(given, HELD_BACK) / SLOWEST
      silence = setTimeout(() => {
        reject(new DOMException('timeout', 'TimeoutError'))
        http.abort()
      }, timeout + onTheWay)
    }
    const told = ({ lengthComputable, loaded, total }: ProgressEvent) => {
      if (lengthComputable && total > 0) onProgress?.(loaded / total)
    }

    http.open(method, url)
    http.responseType = responseType
    for (const [name, value] of Object.entries(header)) http.setRequestHeader(name, value)
    http.onreadystatechange = () => {
      moved()
      if (!isLarge(body) && http.readyState === http.HEADERS_RECEIVED) onProgress?.(0)
    }
    http.onprogress = (progress) => {
      moved()
      if (!isLarge(body)) told(progress)
    }
    if (isLarge(body)) {
      http.upload.onprogress = (progress) => {
        moved(progress.loaded)
        told(progress)
      }
    }
    // However it ended: a browser that gives up by itself calls that no error. After an answer this changes nothing.
    http.onloadend = () => {
      clearTimeout(silence)
      reject(new Error('network'))
    }
    http.onload = () => {
      const answered = headersOf(http.getAllResponseHeaders())
      if (http.status === 200 && isPage(http)) return reject(new Error('page'))
      // Other replies may be old ones that the browser has kept.
      if (method === 'POST') compareClock(answered.date)
      resolve({
        statusCode: http.status,
        data: responseType === 'arraybuffer' ? http.response : parsed(http.responseText),
        header: answered,
      })
    }
    moved()
    http.send(body)
  })
}

/** Guest networks answer everything with a page of their own, which is no answer. */
const isPage = (http: XMLHttpRequest) =>
  /^\s*</.test(http.responseType === 'arraybuffer' ? firstWords(http) : http.responseText)

/** Headers don't tell: a server may call a picture a page. */
const firstWords = ({ response }: XMLHttpRequest) =>
  new TextDecoder().decode((response as ArrayBuffer).slice(0, 20))

const isLarge = (body: HttpRequest['body']) =>
  body instanceof FormData || (typeof body === 'string' && body.length > LARGE)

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
