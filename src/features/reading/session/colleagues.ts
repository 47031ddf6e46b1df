import { colleagueOf, type TaskRow } from '../row'
import type { Kit } from './kit'

/** A colleague's reading waits here for him to send it: nobody else changes it. The reader is told. */
export function isColleagues({ services }: Pick<Kit, 'services'>, row: TaskRow): boolean {
  const colleague = colleagueOf(row)
  const text = `该户已由工号${colleague}抄表，只能由其本人修改`
  if (colleague) services.screen.toast({ text })
  return colleague !== ''
}
