import { Router } from 'express'
import { platform } from '../strict'
import type { World } from '../world'
import { accepted } from './menus'
import { sampleMessages, sources } from './messageTable'

/** Messages by source; what a user has read stays read. */
export function messages(world: World): Router {
  const router = Router()
  const all = () => world.part('messages', sampleMessages)
  const unread = (source: string) =>
    all().filter((one) => one.messageSource === source && !one.read)

  router.get(
    '/message/last',
    platform(() => accepted(all().find((one) => !one.read)), {
      encoding: 'query',
      fields: { terminal: 'filled' },
    }),
  )
  router.get(
    '/message/group',
    platform(
      () => accepted(sources.map(({ code, label }) => ({ code, label, num: unread(code).length }))),
      { encoding: 'query', fields: { terminal: 'filled' } },
    ),
  )
  router.get(
    '/message/list',
    platform(
      ({ body }) => {
        const found = all().filter((one) => one.messageSource === body.messageSource)
        const [page, size] = [Number(body.page), Number(body.size)]
        const records = found.slice((page - 1) * size, page * size)
        return accepted({ records, total: found.length })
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
  router.post('/message/read', (request, response, next) => {
    // The parameters of this one travel in the address, with nothing in the body.
    platform(
      ({ body }) => {
        for (const one of all())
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
  return router
}
