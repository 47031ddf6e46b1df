/*
 * Answers two kinds of upload without keeping them: each photo gets a fresh id and an address made
 * from it, and inspection results are acknowledged with an empty object.
 */
import { randomUUID } from 'node:crypto'
import { Router } from 'express'
import { platform, Refusal } from '../strict'

/** Photos get their watermark here, and the results of secondary-supply inspections arrive. */
const router = Router()
export default router

router.post(
  '/api/oss-api/api/v1/file/batch-file-watermark',
  platform(
    ({ files, request }) => {
      if (!files.length) throw new Refusal('没有文件')
      // These three travel in the address beside the multipart body, so they are checked by hand;
      // only their presence counts, and an empty value passes.
      const missing = ['latitude', 'longitude', 'shotTime'].find((name) => !(name in request.query))
      if (missing) throw new Refusal(`缺少参数 ${missing}`)
      return files.map((file) => {
        const ossId = randomUUID()
        return { ossId, fileName: file.originalname, url: `/files/${ossId}` }
      })
    },
    { encoding: 'multipart', access: 'token', fields: {} },
  ),
)
router.post(
  '/api/inspect-api/api/v1/inspect-subtask/halvenor/submit/:id',
  platform(() => ({}), { encoding: 'json', fields: [{ '*': 'text?' }] }),
)
