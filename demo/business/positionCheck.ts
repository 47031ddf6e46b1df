/*
 * Two routes around one map of settings kept in the world. The first lists the staff who have at
 * least one book; the second changes who may take readings by position and answers with the
 * settings in force for the numbers it was sent. Changes come before the lookup, so one request
 * can set and ask at once.
 */
import { Router } from 'express'
import type { CopyUser } from '../../src/api/positionCheck'
import { mis } from '../strict'
import { utility } from '../utility'
import type { World } from '../world'

/** Who may take readings far from the meter. */
const router = Router()
export default router

router.post(
  '/AppManage/getCopyUserList',
  mis(
    ({ world }) =>
      world.staff
        .filter((one) => utility(world).booksOf(one.userno).length)
        .map(({ name, account, userno }): CopyUser => ({
          username: name,
          loginname: account,
          userno,
        })),
    { encoding: 'form', fields: {} },
  ),
)

router.post(
  '/AppManage/installUser',
  mis<PositionSetting[]>(({ world, body }) => positionSettings(world, body), {
    encoding: 'json',
    fields: [
      {
        insState: 'number',
        userNo: 'filled',
        userno: 'text?',
        username: 'text?',
        loginname: 'text?',
        operator: 'text?',
        checked: 'any?',
        show: 'number?',
      },
    ],
  }),
)

/** 0 lets a reader take readings by position, 1 ends it, 2 asks who may. */
interface PositionSetting {
  insState: number | string
  userNo: string
}

/**
 * State 2, or any other than 0 and 1, changes nothing and only asks. A number without a setting
 * adds nothing to the answer, so ending 1001 and asking for it gives [].
 */
function positionSettings(world: World, changes: PositionSetting[]): PositionSetting[] {
  const allowed = world.part('readers by position', () => new Map<string, PositionSetting>())
  for (const change of changes) {
    if (Number(change.insState) === 0) allowed.set(String(change.userNo), change)
    if (Number(change.insState) === 1) allowed.delete(String(change.userNo))
  }
  return changes.flatMap(({ userNo }) => allowed.get(String(userNo)) ?? [])
}
