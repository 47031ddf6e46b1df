import { dictionary } from '@/common/dictionary'
import { metresFrom, TOO_FAR } from '@/common/metresFrom'
import { NO_POSITION, pointOf } from '@/common/position'
import { number, text } from '@/common/stored'
import { storage } from '@/platform/storage'
import type { Gate } from '../parts/gates'
import type { TaskRow } from '../row'

/** The type of customer whose usage has a bound of its own: the first of these digits in the stored type. */
export const typeOf = ({ bnhs }: TaskRow) =>
  ['1', '2', '3'].find((type) => text(bnhs).includes(type))

/**
 * Who reads a meter stands at it: asked of customers without a bound, and whenever a usage above its bound was
 * confirmed. The office switches that off by a rule of its own, which the phone learned with the list.
 */
export const insideFence: Gate = async ({ row, approved, services: { position, screen } }) => {
  const isAsked = approved === 'confirmed' || (approved === 'unasked' && !typeOf(row))
  if (!isAsked || number(storage.get('startcopyrange')) !== 0) return true
  const refuse = (text: string) => {
    screen.toast({ text })
    return false
  }
  if (!row.basicgpspoint) return refuse('请选获取当前位置')
  const loading = screen.loading('请稍等...')
  const here = pointOf(await position.freshPoint(10_000).finally(() => loading.close()))
  if (!here) return refuse(NO_POSITION)
  const reach = number(dictionary.kind('copyrange').at(-1)?.pam)
  return reach > metresFrom(text(row.basicgpspoint), here) || refuse(TOO_FAR)
}
