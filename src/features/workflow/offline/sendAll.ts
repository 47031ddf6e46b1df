import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { isNetworkWeak, leftBehind, type Sent } from '@/engines/outbox'
import { alert, confirm, toast, withLoading } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { storedText } from '@/platform/storage'
import { unsentBill, unsentHousehold } from './billRows'
import { downloadBills } from './mirror'
import { offlineWork } from './billOutboxes'
import { waitingWork } from './waiting'

export const LIST = '/pages/data/datalist'

/** Sends all that was done without a network, once the user agrees. */
export async function sendAll(question: string): Promise<void> {
  if (!(await confirm({ title: '提示', content: question }))) return
  if (isNetworkWeak()) return
  const results = await offlineWork.start()
  if (!results) return
  const problem = tellLeft(results)
  const isSent = results.some(({ taken }) => taken)
  if (!problem) toast(isSent ? '上传完毕' : '待办数据已全部上传')
  // The next step of a bill may be the user's again, whoever has brought it there.
  if (isSent || (problem && !results.some(({ stop }) => stop)))
    await downloadBills({}, { onlyNew: true })
}

function tellLeft(results: Parameters<typeof leftBehind>[0]): string {
  const problem = leftBehind(results)
  if (problem) void alert({ title: '上传终止，请检查数据重新上传', content: problem })
  return problem
}

/** Bills that are open again because their decision was refused: no upload names them any more. */
const refusedBefore = () =>
  selectSql<Sent['left'][number]>(
    `select rowid, title name, refusal reason from tb_sys_data
      where userno = ? and finished is not 1 and ${unsentBill}`,
    'smartphone',
    [storedText('userno')],
  )

/** For whoever is about to work online, where none of it is shown. False when something stays, which he then sees. */
export async function sendBeforeOnline(): Promise<boolean> {
  const page = navigation.current()
  if ((await waitingWords()) && !isNetworkWeak())
    await withLoading('正在上传...', async () => {
      const refused = { left: await refusedBefore(), stop: false, message: '' }
      tellLeft([refused, ...((await offlineWork.start()) ?? [])])
    })
  const isSent = !(await waitingWords())
  if (navigation.current() !== page) return false
  // What was refused is open again, and stands among the others.
  if (!isSent) await navigation.open(LIST, { unsent: (await waitingWork()).length ? 1 : undefined })
  return isSent
}

const warning = '请谨慎删除数据，一旦删除，离线保存数据全部丢失无法找回,是否删除离线报装数据！'

const unsent = {
  tb_sys_data: ['个待办', unsentBill],
  tb_data_list: ['户施工数据', unsentHousehold],
  pht_record_billno: ['张照片', `isupload is not '1'`],
} as const

/** What the user has done that no server has yet: 2个待办、1张照片. */
export async function waitingWords(): Promise<string> {
  const own = [storedText('userno')]
  const counts = await Promise.all(
    Object.entries(unsent).map(async ([table, [what, waits]]) => {
      const sql = `select count(*) count from ${table} where userno = ? and ${waits}`
      const [{ count }] = await selectSql<{ count: number }>(sql, 'smartphone', own)
      return count ? [`${count}${what}`] : []
    }),
  )
  return counts.flat().join('、')
}

/** Deletes the user's bills from the phone, unsent work too. True when he wants that. */
export async function deleteKeptBills(): Promise<boolean> {
  const lost = await waitingWords()
  const content = lost ? `${warning}\n尚未上传：${lost}` : warning
  if (!(await confirm({ title: '提示', content }))) return false
  if (offlineWork.steps.value) {
    toast('正在上传，请稍后再删除')
    return false
  }
  await together(
    Object.keys(unsent).map((table) => ({
      sql: `delete from ${table} where userno = ?`,
      values: [storedText('userno')],
    })),
  )
  toast('删除成功')
  return true
}
