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
 * Demands that the reader stands at the meter: for customers without such a bound, and after he has confirmed a usage
 * above it. The office can switch this off: the phone has learnt that with the list.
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
