/*
 * Lets tests steer the shared world through a router and disturb traffic through two middlewares.
 * A fault posted to /faults waits in world.faults until the middleware finds it for a request's
 * path with nextFault. It then answers in place of the servers, or lets them work and tampers with
 * what they send. For the second way it must run ahead of them, since it replaces methods of the
 * response.
 */
import { Router, type RequestHandler } from 'express'
import { endsIn, nextFault } from './refusals'
import { tokenOf } from './strict'
import { utility } from './utility'
import { sampleBooks } from './utility/books'
import { bills } from './workflow/allBills'
import { more } from './workflow/sampleBills'
import type { World } from './world'

/** The levers of tests: begin afresh, see what arrived, make the next replies fail. */
export function control(world: World): Router {
  const router = Router()
  router.get('/health', (_request, response) => void response.json({ ok: true }))
  router.post('/reset', (_request, response) => {
    world.reset()
    response.json({ ok: true })
  })
  router.post('/books', (request, response) => {
    // Fields in the request win over the sample book, so a test sends only those it cares about.
    utility(world).addBook({ ...sampleBooks[0], ...request.body })
    response.json({ ok: true })
  })
  router.post('/bills', (request, response) => {
    const { count, handler } = request.body
    for (const planned of more(count, handler)) bills(world).add(planned)
    response.json({ ok: true })
  })
  router.post('/sessions', (request, response) => {
    const { account, token } = request.body
    const user = world.staff.find((one) => one.account === account)
    // The test picks the token itself. An unknown account gets 400 and no session.
    if (user) world.sessions.set(token, user)
    response.status(user ? 200 : 400).json({ ok: Boolean(user) })
  })
  router.post('/period', (_request, response) => {
    utility(world).nextPeriod()
    response.json({ ok: true })
  })
  router.get('/received', (request, response) => {
    // One endpoint filters the list; a missing or repeated parameter gives all that arrived.
    const wanted = request.query.endpoint
    response.json(
      typeof wanted === 'string'
        ? world.received.filter((one) => endsIn(one.endpoint, wanted))
        : world.received,
    )
  })
  router.post('/faults', (request, response) => {
    const { endpoint, replies } = request.body ?? {}
    if (typeof endpoint !== 'string' || !Array.isArray(replies))
      return void response.status(400).json({ error: 'endpoint and replies are needed' })
    world.faults.push({ endpoint, replies: [...replies] })
    response.json({ ok: true })
  })
  return router
}

/** The web server's `limit_req`: what a browser sends again by itself doesn't pass. */
export function onlyOnce(world: World): RequestHandler {
  return ({ headers: { 'x-once': once } }, response, next) => {
    // The first request with a given header value passes and is remembered, and the next one with
    // it gets 503. Requests without the header always pass.
    if (once && world.passed.has(once)) return void response.status(503).end()
    world.passed.add(once)
    next()
  }
}

/** Stands in front of all servers and lets the ordered faults happen, each once. */
export function faults(world: World): RequestHandler {
  return (request, response, next) => {
    // Faults marked refuse are not taken here.
    const fault = nextFault(world, request.path, ({ refuse }) => !refuse)
    if (!fault) return next()
    // Neither answers nor goes on, so the client waits until it gives up.
    if (fault.hang) return
    // With true the connection drops before a server sees the request. Another truthy value,
    // handled below, drops it only at the reply, when the server has done its work.
    if (fault.cut === true) return void request.destroy()
    if (fault.status !== undefined)
      return void response.status(fault.status).json({ msg: fault.msg ?? '服务器异常' })
    // The fault is spread last, so its own msg replaces the default.
    if (fault.code !== undefined) return void response.json({ msg: '操作失败', ...fault })
    // If the token had no session to delete, all classic sessions go instead. The request still
    // runs on, now without its session.
    if (fault.expired && !world.sessions.delete(tokenOf(request))) world.classicSessions.clear()

    // Kept before it is replaced; the delayed version would otherwise call itself without end.
    const end = response.end
    // The server still does its work, but its JSON is dropped for a bare status.
    if (fault.gateway) response.json = () => response.status(fault.gateway!).end()
    else if (fault.cut) response.end = () => response.destroy()
    else if (fault.delay)
      response.end = ((...reply: Parameters<typeof end>) => {
        setTimeout(() => end.apply(response, reply), fault.delay)
        return response
      }) as typeof end
    next()
  }
}
