import { settings } from '@/config/settings'
import { NETWORK_TIMEOUT } from '@/config/timeout'
import { thisArea } from '@/config/thisArea'
import { send, type HttpAnswer } from '@/platform/http'
import { storedText } from '@/platform/storage'
import { isBusinessServer, typedBase } from './serverAddress'
import { encodeBody, type Content } from './body'
import { decrypt, decryptInSlices, encrypt, isSealed } from './cipher'
import { loginRefused, loginToSend } from './loginState'

export interface RequestOptions extends Content {
  /** A path behind the base, or a whole address when the request is absolute. */
  url: string
  baseUrl?: string
  responseType?: 'arraybuffer'
  /** The server is a stranger: no header tells him who asks. */
  anonymous?: boolean
  /** A second one may do harm: true for all but questions, unless told otherwise. */
  once?: boolean
  /** The phone sends it by itself: its refusal leads nobody to the login page who goes on without a login. */
  unasked?: boolean
  onProgress?(share: number): void
}

export interface Reply<T = unknown> {
  /** Absent when no reply came. */
  statusCode?: number
  data: T
  header: Record<string, string>
  /** Without headers and body: replies get into logs, where no token and no password belongs. */
  config: Pick<RequestOptions, 'url' | 'method'>
  errMsg?: string
}

/** What the gateway in front of the servers says when it refuses a request. */
export interface PlatformError {
  errorCode?: number | string
  errorType?: string
  exception?: string | string[]
}

/**
 * Set (a text, or a number other than 0): the address goes out as it is. With 1 a JSON post is one to the meter
 * recognition, which wants a header of its own and knows no reader.
 */
export type Absolute = string | number
export type PostType = 'json' | 'json1' | ''
type Extra = Partial<RequestOptions>

export interface ClientSettings {
  contentType: string
  /** Headers that tell who asks, each with the storage key of its value. */
  identity: Record<string, string>
  /** Whether this refusal means that the login has run out. */
  endsLogin(error: PlatformError): boolean
}

const JSON_HEADER = { 'Content-Type': 'application/json;charset=UTF-8' }
const RECOGNITION_HEADER = {
  'Content-Type': 'application/json',
  tenantCode: settings.recognition.tenantCode,
}

export function createClient({ contentType, identity, endsLogin }: ClientSettings) {
  /** Resolves on status 200 only; anything else rejects with the same record. */
  async function request<T = unknown>(
    options: RequestOptions,
    absolute?: Absolute,
  ): Promise<Reply<T>> {
    const login = loginToSend()
    const cipher = storedText('cipher')
    const { anonymous, header = { 'Content-Type': contentType } } = options
    const url = absolute ? options.url : (options.baseUrl ?? thisArea.URL_BASE) + options.url
    const method = (options.method ?? 'GET').toUpperCase()
    const content = encodeBody({
      header: anonymous ? header : { ...header, ...identityHeaders() },
      data: options.data || {},
      method,
    })
    const { responseType, once = !onlyAsks(method, url), unasked, onProgress } = options
    const answer = await send({
      ...content,
      url,
      method,
      responseType,
      timeout: NETWORK_TIMEOUT,
      once,
      onProgress,
    })
    const reply = { ...(await opened(url, answer, cipher)), config: { url, method } } as Reply<T>
    if (reply.statusCode === 200) return reply
    if (!anonymous && isRecord(reply.data) && endsLogin(reply.data))
      loginRefused(login, url, unasked)
    throw reply
  }

  function identityHeaders(): Record<string, string> {
    const token = storedText('token')
    const stored = Object.entries(identity).map(([name, key]) => [name, storedText(key)])
    const known = Object.fromEntries(stored.filter(([, value]) => value))
    return token ? { ...known, Authorization: `Bearer ${token}` } : known
  }

  return {
    request,

    get<T = unknown>(url: string, body?: unknown, options?: Extra, absolute?: Absolute) {
      const data = isKeyHolder(absolute) ? encryptedBody(body) : body
      const sent = { ...options, ...toTypedServer(options), url, data, method: 'GET' }
      return request<T>({ ...sent, header: bearer() }, absolute)
    },

    async post<T = unknown>(
      url: string,
      body?: unknown,
      type: PostType = '',
      options?: Extra,
      absolute?: Absolute,
    ) {
      const sent = { ...options, ...toTypedServer(options), url, method: 'POST' }
      if (type === 'json1') {
        const data = { data: JSON.stringify(isKeyHolder(absolute) ? signed(body) : (body ?? {})) }
        return request<T>({ ...sent, data }, absolute)
      }
      const data = isKeyHolder(absolute) ? encryptedBody(body) : body
      if (type !== 'json') return request<T>({ ...sent, data }, absolute)
      const anonymous = Number(absolute) === 1
      const header = anonymous ? RECOGNITION_HEADER : JSON_HEADER
      return request<T>({ ...sent, data, header, anonymous }, absolute)
    },

    put<T = unknown>(url: string, body?: unknown, options?: Extra, absolute?: Absolute) {
      const header = options?.anonymous ? JSON_HEADER : bearer()
      return request<T>({ ...options, url, data: body, method: 'PUT', header }, absolute)
    },

    /** A post that is never encrypted. */
    postData<T = unknown>(
      url: string,
      body?: unknown,
      _type?: PostType,
      options?: Extra,
      absolute?: Absolute,
    ) {
      const sent = { ...options, ...toTypedServer(options), url, data: body, method: 'POST' }
      return request<T>(sent, absolute)
    },

    delete<T = unknown>(url: string, body?: unknown, options?: Extra) {
      return request<T>({ ...options, url, data: body, method: 'DELETE', header: undefined })
    },

    encrypt,
    decrypt,
  }
}

/** Servers take questions as posts, too, and mostly name them so. Any other post may change something. */
const onlyAsks = (method: string, url: string) =>
  method === 'GET' || /[/=](get|query|read|search|select)\w*$/.test(url)

function bearer(): Record<string, string> {
  return { Authorization: `Bearer ${storedText('token')}` }
}

function toTypedServer(options?: Extra): Extra {
  return { baseUrl: typedBase() ?? options?.baseUrl }
}

/** Only the business server can open what an encrypting edition seals. Requests to a whole address go elsewhere. */
const isKeyHolder = (absolute?: Absolute) => thisArea.encryptino && !absolute

/** The caller's record with who sends it and when. */
function signed(body: unknown): object {
  const record = isRecord(body) ? body : {}
  return Object.assign(record, { userNo: storedText('userno'), timestamp: Date.now() })
}

function encryptedBody(body: unknown) {
  const text = JSON.stringify(signed(body))
  return { encryptionData: encrypt(text, storedText('cipher')), userNo: storedText('userno') }
}

/** The answer of an encrypting edition's business server in plain. What can't be opened is none. */
async function opened(url: string, answer: HttpAnswer, askedWith: string): Promise<HttpAnswer> {
  const { data } = answer
  if (!thisArea.encryptino || !isBusinessServer(url) || !isRecord(data)) return answer
  if (url.includes('getUserno')) return answer
  if (typeof data.data !== 'string' || !isSealed(data.data)) return answer
  // The user may have been given a new key while the request was on its way.
  for (const key of new Set([askedWith, storedText('cipher')])) {
    try {
      const text = await decryptInSlices(data.data, key)
      return { ...answer, data: { ...data, data: JSON.parse(text) as unknown } }
    } catch {
      // Not this one.
    }
  }
  return { data: undefined, header: {}, errMsg: 'request:fail unreadable' }
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null
}
