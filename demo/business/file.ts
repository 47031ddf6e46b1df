/*
 * Takes in photos, keeps them in the world's 'photos' map and serves pictures by id. An upload
 * runs through storePhotos, which files each picture under the sha1 of its bytes and returns that
 * as its id. The read route looks in the map first; an id not found there is split into customer,
 * period and view, and the picture is drawn on the spot. The ids that searchClientFileid returns
 * are of this second sort.
 */
import { Router } from 'express'
import type { StoredFile } from '../../src/api/file'
import { mis, Refusal, sha1, type Call } from '../strict'
import { utility } from '../utility'
import type { World } from '../world'
import { customerOf, identity } from './identity'
import { drawPicture, picturesOf } from './pictures'

interface Photo {
  name: string
  type: string
  bytes: Buffer
}

/** Photos by their sha1, which is their file id too. */
function photos(world: World): Map<string, Photo> {
  return world.part('photos', () => new Map())
}

/** The id of a photo that came under this name. */
export const idOf = (world: World, name: string): string | undefined =>
  [...photos(world)].find(([, photo]) => photo.name === name)?.[0]

/** Photos come without a session, as forms, one or several at once. */
const router = Router()
export default router

const upload = mis(storePhotos, {
  encoding: 'multipart',
  access: 'anyone',
  fields: { ...identity, filename: 'filled', clientId: 'text?', fileType: 'text?' },
})
router.post('/file/upload', upload)
router.post('/file/copyFileUpload', upload)
router.post(
  '/file/searchClientFileid',
  mis(
    (call) => {
      const ids = picturesOf(customerOf(call, call.body.clientId), 1)
      if (!ids.length) throw new Refusal('该用户没有上期照片')
      return ids.join(',')
    },
    { encoding: 'json', fields: { clientId: 'filled' } },
  ),
)

/** An uploaded photo, or one from an earlier period. Images carry no headers. */
router.get(['/api/external/readImg', '/file/down'], (request, response) => {
  const world = request.app.locals.world as World
  const id = String(request.query.fileid ?? '')
  const photo = photos(world).get(id)
  if (photo) return void response.type(photo.type).send(photo.bytes)
  // An id from picturesOf such as "0102003001-1-b" gives the customer, one period back and view b.
  // Without a third part, drawPicture falls back to view a.
  const [clientId, periodsBack, view] = id.split('-')
  const customer = utility(world).customer(clientId)
  if (!customer || !periodsBack)
    return void response.status(404).json({ code: 404, msg: '文件不存在' })
  response.type('svg').send(drawPicture(customer, Number(periodsBack), view))
})

/**
 * The pattern lets dots and slashes through, so "a/../b.jpg" would match; storePhotos therefore
 * refuses ".." separately.
 */
const safeName = /^[\w\-./]+\.(jpe?g|png|mp3|mp4|mov|webm|3gp|amr|wav)$/i

function storePhotos({ world, body, files }: Call): StoredFile[] {
  const names = body.filename.split(',')
  if (!files.length) throw new Refusal('未收到文件')
  if (names.length !== files.length) throw new Refusal('文件名与文件数量不符')
  // A single file may come as "file" or "file[0]"; among several, the second must be "file[1]",
  // because names and files are paired by position.
  const part = (index: number) => (files.length === 1 ? ['file', 'file[0]'] : [`file[${index}]`])
  return files.map((sent, index) => {
    const name = names[index]
    if (!part(index).includes(sent.fieldname)) throw new Refusal(`文件域 ${sent.fieldname} 不正确`)
    if (!safeName.test(name) || name.includes('..')) throw new Refusal(`文件名 ${name} 不正确`)
    const id = sha1(sent.buffer)
    photos(world).set(id, { name, type: sent.mimetype, bytes: sent.buffer })
    return { sha1: id }
  })
}
