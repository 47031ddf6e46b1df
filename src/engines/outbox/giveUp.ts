import { confirm, toast } from '@/platform/dialogs'
import type { ChangeOutcome } from './outbox'
import type { NamedRow } from './statements'

interface Box {
  title: string
  giveUp(row: NamedRow, options?: { sure: boolean }): Promise<ChangeOutcome>
}

/** Gives up a row that the server will never take, once its user has agreed. True when it is over. */
export async function askToGiveUp(
  box: Box,
  row: NamedRow,
  what = `户号${row.name}的${box.title}`,
): Promise<boolean> {
  const ask = (content: string) => confirm({ title: '提示', content, confirmText: '放弃' })
  if (!(await ask(`${what}将不再上传，已填写的内容会被清除。是否放弃？`))) return false
  let outcome = await box.giveUp(row)
  if (outcome === 'unclear') {
    if (!(await ask(`${what}已发出，但没有收到服务器的答复，可能已经入账。仍要放弃吗？`)))
      return false
    outcome = await box.giveUp(row, { sure: true })
  }
  if (outcome === 'sent') toast(`${what}已上传`)
  if (outcome === 'colleague') toast(`${what}属于其他人员，只能由其本人放弃`)
  return outcome === 'done'
}
