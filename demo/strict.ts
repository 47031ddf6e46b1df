import { createHash } from 'node:crypto'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Request, RequestHandler, Response } from 'express'
import type { MisReply } from '../src/http/mis'
import { openBody, sealReply, unsigned } from './cipher'
import { complaint, type Shape } from './fields'
import { refuseNamed } from './refusals'
import type { Staff } from './staff'
import type { World } from './world'

export interface Contract {
  /** How the body must travel. "json1" is a form whose one field `data` holds JSON text. */
  encoding: 'json' | 'form' | 'json1' | 'query' | 'multipart'
  fields: Shape
  /**
   * Who may ask: "identity" (the default) needs a living session and the headers that name the user,
   * "token" only the session, "anyone" neither.
   */
  access?: 'identity' | 'token' | 'anyone'
  /** Of a packet with several records it takes all or none. */
  whole?: true
}

export interface Call<Body = Record<string, string>> {
  world: World
  body: Body
  files: Express.Multer.File[]
  /** The signed-in person. Requests open to anyone have none. */
  user: Staff
  request: Request
  response: Response
}

/** A handler returns what the reply carries, throws `Refusal`, or answers through `response` itself. */
export type Handler<Body> = (call: Call<Body>) => unknown

/** The server understood the request and says no. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly code = 500,
  ) {
    super(message)
  }
}

/**
 * What a handler returns when its reply isn't the usual `{code, msg, data}`. One that has other members is named:
 * `new Reply<Households>({ … })`.
 */
export class Reply<Answer extends object = MisReply> {
  constructor(readonly members: NoInfer<Answer>) {}
}

/** The gateway in front of the servers says no: an HTTP status of its own, whatever lies behind. */
export class GatewayRefusal extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly errorType = 'gateway.request_invalid',
  ) {
    super(message)
  }
}

/** An endpoint of the business server or the workflow engine: `{code, msg, data}`. */
export function mis<Body = Record<string, string>>(
  handler: Handler<Body>,
  contract: Contract,
): RequestHandler {
  return endpoint(handler, contract, {
    takesParts: !contract.whole,
    accept: (data) => (data instanceof Reply ? data.members : { code: 200, msg: '操作成功', data }),
    refuse: (response, refusal) => response.json({ code: refusal.code, msg: refusal.message }),
  })
}

/** An endpoint of the unified platform: the bare reply, and refusals with an HTTP status. */
export function platform<Body = Record<string, string>>(
  handler: Handler<Body>,
  contract: Contract,
): RequestHandler {
  return endpoint(handler, contract, {
    accept: (data) => data,
    refuse: (response, refusal) =>
      response.status(400).json(platformError(400, 'business.refused', refusal.message)),
  })
}

interface Envelope {
  /** Of a packet with several records some can be taken. */
  takesParts?: boolean
  accept(data: unknown): unknown
  refuse(response: Response, refusal: Refusal): void
}

function endpoint<Body>(
  handler: Handler<Body>,
  contract: Contract,
  envelope: Envelope,
): RequestHandler {
  return async (request, response) => {
    const world = request.app.locals.world as World
    try {
      const user = admit(request, world, contract.access ?? 'identity')
      const { body: sent, key } = readBody(request, world, contract)
      const files = (request.files ?? []) as Express.Multer.File[]
      const { body, refused } = await lessTheRefused(world, request, sent, envelope)
      const data = await handler({ world, body: body as Body, files, user, request, response })
      remember(world, request, body, files)
      const reply = refused ? [...refused, ...(Array.isArray(data) ? data : [])] : data
      if (!response.headersSent) response.json(sealReply(envelope.accept(reply), key))
    } catch (error) {
      if (error instanceof Refusal) envelope.refuse(response, error)
      else if (error instanceof GatewayRefusal)
        response
          .status(error.status)
          .json(platformError(error.status, error.errorType, error.message))
      else throw error
    }
  }
}

/** A packet without the records that a test wants refused; anything else that names them is refused whole. */
async function lessTheRefused(
  world: World,
  request: Request,
  body: unknown,
  { takesParts }: Envelope,
) {
  const found = refuseNamed(world, endpointOf(request), body)
  if (!found) return { body, refused: undefined }
  const { fault, left } = found
  if (fault.delay) await sleep(fault.delay)
  if (left && takesParts) return left
  throw new Refusal(fault.msg ?? '数据未通过审核', fault.code)
}

function platformError(errorCode: number, errorType: string, message: string) {
  return { errorCode, errorType, exception: [message] }
}

/** The living session of a request, or the refusal that ends the login state of the app. */
function admit(request: Request, world: World, access: string): Staff {
  if (access === 'anyone') return undefined as never
  const token = tokenOf(request)
  const user = token ? world.sessions.get(token) : classicUser(request, world)
  if (!user) throw tokenRefused()
  if (token && access === 'identity') {
    demandHeader(request, 'x-tenantid-header', user.tenantId)
    demandHeader(request, 'x-userid-header', user.platformId)
  }
  return user
}

export function tokenOf(request: Request): string {
  return (request.get('authorization') ?? '').replace(/^Bearer ?/, '')
}

function tokenRefused(): GatewayRefusal {
  return new GatewayRefusal(401, '登录已过期，请重新登录', 'gateway.jwt_token_valid_fail-1')
}

/**
 * A login at the business server gives no token: there the company's header stands for it, and the body says who asks.
 * Where it doesn't, it was whoever signed in last.
 */
function classicUser(request: Request, world: World): Staff | undefined {
  const sent = JSON.stringify({ ...request.query, ...request.body })
  const named = /\buserno\W+(\w+)/i.exec(sent)?.[1]
  const colleagues = world.staff.filter(({ ltdno }) => ltdno === request.get('x-ltdno-header'))
  const number = colleagues.some(({ userno }) => userno === named)
    ? named
    : [...world.classicSessions.keys()].at(-1)
  return colleagues.find(({ userno }) => userno === number && world.classicSessions.has(userno))
}

function demandHeader(request: Request, name: string, value: string): void {
  const sent = request.get(name)
  if (sent === undefined) throw new GatewayRefusal(400, `缺少请求头 ${name}`)
  if (sent !== value) throw new GatewayRefusal(400, `请求头 ${name} 与登录用户不符`)
}

const contentTypes = {
  json: 'application/json',
  form: 'application/x-www-form-urlencoded',
  json1: 'application/x-www-form-urlencoded',
  multipart: 'multipart/form-data',
}

function readBody(request: Request, world: World, contract: Contract) {
  const { encoding, fields } = contract
  if (encoding !== 'query' && !request.is(contentTypes[encoding]))
    throw new GatewayRefusal(415, `不支持的内容类型 ${request.get('content-type') ?? ''}`)
  const sent: unknown = (encoding === 'query' ? request.query : request.body) ?? {}
  const { body: opened, key } = isKeyHolder(request) ? open(sent, world) : { body: sent }
  const typed = key && encoding !== 'json' ? asForm(opened) : opened
  const body = unsigned(encoding === 'json1' ? unwrap(typed) : typed, fields)
  const wrong = complaint(body, fields)
  if (wrong) throw new Refusal(`参数错误：${wrong}`, 400)
  return { body, key }
}

/** Only the business server and its workflow engine have the keys of encrypting editions. */
const isKeyHolder = ({ baseUrl }: Request) => baseUrl.startsWith('/business/')

function open(sent: unknown, world: World) {
  try {
    return openBody(sent, world)
  } catch {
    throw new Refusal('解密失败')
  }
}

/** What was sealed as a record reads like the form that it stands for. */
const asForm = (body: unknown) =>
  Object.fromEntries(Object.entries(body as object).map(([name, value]) => [name, String(value)]))

function unwrap(form: unknown): unknown {
  try {
    return JSON.parse((form as { data: string }).data)
  } catch {
    throw new Refusal('参数错误：data 不是 JSON', 400)
  }
}

const bases =
  /^\/(business\/(interface|workflowN\/api\/appService)|platform\/qtv-mobile-api\/(api-user|api)|services\/[\w-]+)\//

/** The path below the server's base. */
function endpointOf(request: Request): string {
  return (request.baseUrl + request.path).replace(bases, '')
}

/** Passwords are the one thing that the list of received requests leaves out. */
const secret = /^(pwd|password|oldPassword|newPassword)$/

function remember(world: World, request: Request, body: unknown, files: Express.Multer.File[]) {
  world.received.push({
    endpoint: endpointOf(request),
    at: new Date().toISOString(),
    body: JSON.parse(
      JSON.stringify(body, (name, value) => (secret.test(name) && value ? '***' : value)),
    ),
    files: files.map((file) => ({
      part: file.fieldname,
      name: file.originalname,
      size: file.size,
      sha1: sha1(file.buffer),
    })),
  })
}

export function sha1(bytes: Uint8Array): string {
  return createHash('sha1').update(bytes).digest('hex')
}
