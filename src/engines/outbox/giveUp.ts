import { confirm, toast, withLoading } from '@/platform/dialogs'
import type { ChangeOutcome } from './outbox'
import type { NamedRow } from './statements'

export const ON_ITS_WAY = '正在上传，请稍后再放弃'

interface Box {
  title: string
  isOnItsWay?(row: NamedRow): boolean
  giveUp(row: NamedRow, options?: { sure: boolean }): Promise<ChangeOutcome>
}

const ask = (content: string) => confirm({ title: '提示', content, confirmText: '放弃' })

/** Gives up a row that the server will never take, once its user has agreed. True when it is over. */
export const askToGiveUp = (box: Box, row: NamedRow, what = `户号${row.name}的${box.title}`) =>
  askToGiveUpAll(box, [row], what)

/** The same for several at once. `outcome` tells what becomes of them. */
export async function askToGiveUpAll(
  box: Box,
  rows: readonly NamedRow[],
  what: string,
  outcome = '已填写的内容会被清除',
): Promise<boolean> {
  if (box.isOnItsWay && rows.every(box.isOnItsWay)) {
    toast(ON_ITS_WAY)
    return false
  }
  if (!(await ask(`${what}将不再上传，${outcome}。是否放弃？`))) return false
  const outcomes = await giveUp(box, rows, false)
  const unclear = rows.filter((_, at) => outcomes[at] === 'unclear')
  if (unclear.length) {
    const whose = unclear.length < rows.length ? `其中${unclear.length}户` : what
    if (await ask(`${whose}已发出，但没有收到服务器的答复，可能已经入账。仍要放弃吗？`))
      outcomes.push(...(await giveUp(box, unclear, true)))
  }
  if (outcomes.includes('running')) toast(ON_ITS_WAY)
  if (outcomes.includes('sent')) toast(`${what}已上传`)
  if (outcomes.includes('colleague')) toast(`${what}属于其他人员，只能由其本人放弃`)
  return outcomes.includes('done')
}

async function giveUp(box: Box, rows: readonly NamedRow[], sure: boolean) {
  const outcomes: ChangeOutcome[] = []
  const work = async () => {
    for (const row of rows) outcomes.push(await box.giveUp(row, { sure }))
  }
  // Hundreds take some seconds.
  await (rows.length > 1 ? withLoading('正在放弃...', work) : work())
  return outcomes
}
