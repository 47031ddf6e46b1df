/*
 * Serves the messages of one world: the newest unread hint, the counts by source, a page of one
 * source, and the marking as read. All routes work on the same list, so a mark set by the last one
 * changes what the first two answer.
 */
import { Router } from 'express'
import type { MessageGroup, MessagePage } from '../../src/api/unifyPlatApi'
import { platform } from '../strict'
import type { World } from '../world'
import { accepted } from './menus'
import { sampleMessages, sources } from './messageTable'

/** Messages by source; what a user has read stays read. */
const router = Router()
export default router

/**
 * sampleMessages is handed over as a function, to make the list when it is first needed. The read
 * marks are set on its objects, so later calls must get the same list.
 */
const all = (world: World) => world.part('messages', sampleMessages)
const unread = (world: World, source: string) =>
  all(world).filter((one) => one.messageSource === source && !one.read)

// Takes the first unread message in list order, which puts tasks before notices; data is undefined
// once all are read.
router.get(
  '/api-user/message/last',
  platform(({ world }) => accepted(all(world).find((one) => !one.read)), {
    encoding: 'query',
    fields: { terminal: 'filled' },
  }),
)
router.get(
  '/api-user/message/group',
  platform(
    ({ world }) =>
      accepted(
        sources.map(({ code, label }): MessageGroup => ({
          code,
          label,
          num: unread(world, code).length,
        })),
      ),
    { encoding: 'query', fields: { terminal: 'filled' } },
  ),
)
router.get(
  '/api-user/message/list',
  platform(
    ({ world, body }) => {
      const found = all(world).filter((one) => one.messageSource === body.messageSource)
      const [page, size] = [Number(body.page), Number(body.size)]
      // Pages count from 1: with 45 tasks and size 20, page 3 is slice(40, 60) and holds the last
      // 5. A page past the end is empty, while total still counts the whole source.
      const records = found.slice((page - 1) * size, page * size)
      return accepted<MessagePage>({ records, total: found.length })
    },
    {
      encoding: 'query',
      fields: {
        keywords: 'text',
        messageSource: 'filled',
        size: 'number',
        page: 'number',
        terminal: 'filled',
      },
    },
  ),
)
router.post('/api-user/message/read', (request, response, next) => {
  // The parameters of this one travel in the address, with nothing in the body.
  platform(
    ({ world, body }) => {
      // An empty ids marks the whole source as read. Otherwise it is compared as one id, and the
      // source must match as well: T1000 with the source "notice" marks nothing.
      for (const one of all(world))
        if (one.messageSource === body.messageSource && (!body.ids || one.id === body.ids))
          one.read = true
      return accepted(null)
    },
    {
      encoding: 'query',
      fields: { ids: 'text', messageSource: 'filled', terminal: 'filled' },
    },
  )(request, response, next)
})
