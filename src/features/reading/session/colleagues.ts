import { colleagueOf, type TaskRow } from '../row'
import type { Kit } from './kit'

/** A colleague's reading waits here for him to send it, and nobody else changes it. True if the reader was told so. */
export function tellIfColleagues({ services }: Pick<Kit, 'services'>, row: TaskRow): boolean {
  const colleague = colleagueOf(row)
  const text = `该户已由工号${colleague}抄表，只能由其本人修改`
  if (colleague) services.screen.toast({ text })
  return colleague !== ''
}
