/*
 * Trades a web login code for the data of the staff member whose userno it holds. A match opens a
 * session through openSession before the reply goes out; a code that fits nobody is refused and
 * opens none.
 */
import { Router } from 'express'
import type { WebUser } from '../../src/api/webEntry'
import { mis, Refusal } from '../strict'
import { openSession } from './signIn'

/** The web edition's door: "web-1001" is the code of reader 1001. */
const router = Router()
export default router

router.get(
  '/enter/login',
  mis(
    ({ world, body }): WebUser => {
      const user = world.staff.find(({ userno }) => body.code === `web-${userno}`)
      if (!user) throw new Refusal('登录码无效')
      openSession(world, user)
      return { ltdno: user.ltdno, userno: user.userno, username: user.name }
    },
    { encoding: 'query', access: 'anyone', fields: { code: 'text', state: 'text' } },
  ),
)
