/*
 * Serves the home page its most used entries, its full menu and its work-order counters. Each
 * handler first derives the address of the outside apps from the request, so that the links lead
 * back to the host by which the app was opened.
 */
import { Router } from 'express'
import type { PlatformReply, Workorder } from '../../src/api/unifyPlatApi'
import { platform } from '../strict'
import { menuGroups, mostUsed } from './menuTable'
import { outsideAddress } from '../outside'

/** The menus and the work-order counters of the signed-in user. */
const router = Router()
export default router

const plain = { encoding: 'query', fields: {} } as const

router.get(
  '/api-user/menus/mobile/workbench/mru',
  platform(({ request }) => accepted(mostUsed(outsideAddress(request))), plain),
)
router.get(
  '/api-user/menus/mobile/workbench',
  platform(({ request }) => accepted(menuGroups(outsideAddress(request))), plain),
)
router.get(
  '/api-user/menus/mobile/workorder',
  platform(({ request }) => accepted(workorders(outsideAddress(request))), plain),
)

/**
 * Wraps data in the platform's reply for success; the message routes use it too.
 */
export const accepted = <T>(data: T): PlatformReply<T> => ({ code: 200, data })

function workorders(outside: string) {
  return [
    counters('抄表工单', '抄表工单中心', 12, 3, 48),
    counters('维修工单', '管网维修', 3, 1, 26),
    counters('巡检工单', '二次供水巡检', 0, 0, 9),
  ]

  // Stands after the return, which works because function declarations are hoisted, and inside
  // workorders so that list can read outside.
  function counters(
    menuName: string,
    appName: string,
    todo: number,
    launch: number,
    done: number,
  ): Workorder {
    const list = (state: string, count: number) =>
      `${outside}工单列表?app=${encodeURIComponent(appName)}&state=${state}&count=${count}`
    return {
      menu: { menuName },
      appName,
      todo,
      launch,
      done,
      todoUrl: list('todo', todo),
      launchUrl: list('launch', launch),
      doneUrl: list('done', done),
    }
  }
}
