/*
 * Signs a messenger user in to the business server: the code in the form is matched to a member of
 * staff, a session is opened for that person, and the user's record goes back as JSON text inside
 * the reply.
 */
import { Router } from 'express'
import type { MessengerReply, WebUser } from '../../src/api/webEntry'
import { mis, Refusal, Reply } from '../strict'
import { openSession } from '../business/signIn'

/** The business server's door for the messenger's users: "ding-1001" is the code of reader 1001. */
export const messengerDoor = () =>
  Router().post(
    '/getUserno',
    mis(
      ({ world, body }) => {
        const { code, appType } = JSON.parse(body.requestParam) as Record<string, string>
        // An unmatched code leaves user undefined, and the next line refuses it before a session
        // is opened.
        const user = world.staff.find(({ userno }) => code === `ding-${userno}`)
        if (appType !== 'YS' || !user) throw new Refusal('钉钉用户未绑定工号')
        const { ltdno, userno, name } = user
        const data: WebUser = { ltdno, userno, cipher: openSession(world, user), username: name }
        return new Reply<MessengerReply>({ message: '操作成功', data: JSON.stringify(data) })
      },
      { encoding: 'form', access: 'anyone', fields: { requestParam: 'filled' } },
    ),
  )
