/*
 * Takes one uploaded file, keeps it in the world under a random id and serves it again at the
 * address it returned. The files belong to the world and not to the router, so routers made by
 * separate calls share them when they serve the same world.
 */
import { randomUUID } from 'node:crypto'
import { Router } from 'express'
import { GatewayRefusal, platform, Refusal } from '../strict'
import type { World } from '../world'

function files(world: World): Map<string, Express.Multer.File> {
  return world.part('warehouse files', () => new Map())
}

/** The file service of the warehouse: one file in, an address out. */
export function warehouse(): Router {
  const router = Router()
  router.post(
    '/oss-api/api/v1/file/file-url',
    platform(
      ({ world, files: sent, user, request }) => {
        // With `token` access the shared login check leaves this header alone, so it is compared
        // here.
        if (request.get('x-tenantid-header') !== user.tenantId)
          throw new GatewayRefusal(400, '缺少请求头 x-tenantid-header')
        const [file] = sent
        if (sent.length !== 1 || file?.fieldname !== 'file') throw new Refusal('请上传一个文件')
        const uuid = randomUUID()
        files(world).set(uuid, file)
        // The size is read after storing, so the first file gets `ossId` 1.
        return { ossId: files(world).size, url: `/services/warehouse/files/${uuid}`, uuid }
      },
      { encoding: 'multipart', access: 'token', fields: {} },
    ),
  )
  // Downloads pass no login check; knowing the id is enough, and an unknown one gives 404.
  router.get('/files/:uuid', (request, response) => {
    const file = files(request.app.locals.world).get(request.params.uuid)
    if (file) response.type(file.mimetype).send(file.buffer)
    else response.sendStatus(404)
  })
  return router
}
