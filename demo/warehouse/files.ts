/*
 * Takes pictures in and hands them back by id, out of a map of byte buffers that both routes fetch
 * from the world by the same name.
 */
import { randomUUID } from 'node:crypto'
import { Router } from 'express'
import type { WarehouseFile } from '../../src/api/warehouse'
import { platform, Refusal } from '../strict'
import type { World } from '../world'

interface Kept {
  type: string
  bytes: Buffer
}

const files = (world: World) => world.part('warehouse files', () => new Map<string, Kept>())

/** Pictures of bookings. Only who is signed in gets them back. */
export function storedFiles(): Router {
  const router = Router()
  router.post(
    '/file/file-url',
    platform(
      ({ world, files: [sent] }): WarehouseFile => {
        // Only the first file counts, and it must have come in the field "file".
        if (sent?.fieldname !== 'file') throw new Refusal('未收到文件')
        const ossId = randomUUID()
        files(world).set(ossId, { type: sent.mimetype, bytes: sent.buffer })
        return { ossId, uuid: ossId, url: `/services/warehouse/files/${ossId}` }
      },
      { encoding: 'multipart', access: 'token', fields: {} },
    ),
  )
  router.get(
    '/file',
    platform(
      ({ world, body, response }) => {
        const file = files(world).get(body.fileId)
        if (!file) throw new Refusal('文件不存在')
        // The type kept at upload goes first, since Express labels a bare Buffer as
        // application/octet-stream.
        response.type(file.type).send(file.bytes)
      },
      { encoding: 'query', access: 'token', fields: { fileId: 'filled' } },
    ),
  )
  return router
}
