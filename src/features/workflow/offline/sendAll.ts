import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { isNetworkWeak, leftBehind } from '@/engines/outbox'
import { alert, confirm, toast } from '@/platform/dialogs'
import { storedText } from '@/platform/storage'
import { unsentBill, unsentHousehold } from './billRows'
import { downloadBills } from './mirror'
import { offlineWork } from './billOutboxes'

/** Sends all that was done without a network, once the user agrees. */
export async function sendAll(question: string): Promise<void> {
  if (!(await confirm({ title: '提示', content: question }))) return
  if (isNetworkWeak()) return
  const results = await offlineWork.start()
  if (!results) return
  const problem = leftBehind(results)
  const isSent = results.some(({ taken }) => taken)
  if (problem) void alert({ title: '上传终止，请检查数据重新上传', content: problem })
  else toast(isSent ? '上传完毕' : '待办数据已全部上传')
  // The next step of a bill may be the user's again, whoever has brought it there.
  if (isSent || (problem && !results.some(({ stop }) => stop)))
    await downloadBills({}, { onlyNew: true })
}

const warning = '请谨慎删除数据，一旦删除，离线保存数据全部丢失无法找回,是否删除离线报装数据！'

const unsent = {
  tb_sys_data: ['个待办', unsentBill],
  tb_data_list: ['户施工数据', unsentHousehold],
  pht_record_billno: ['张照片', `isupload is not '1'`],
} as const

/** Deletes the user's bills from the phone, unsent work too. True when he wants that. */
export async function deleteKeptBills(): Promise<boolean> {
  const own = [storedText('userno')]
  const counts = await Promise.all(
    Object.entries(unsent).map(async ([table, [what, waits]]) => {
      const sql = `select count(*) count from ${table} where userno = ? and ${waits}`
      const [{ count }] = await selectSql<{ count: number }>(sql, 'smartphone', own)
      return count ? [`${count}${what}`] : []
    }),
  )
  const lost = counts.flat().join('、')
  const content = lost ? `${warning}\n尚未上传：${lost}` : warning
  if (!(await confirm({ title: '提示', content }))) return false
  if (offlineWork.steps.value) {
    toast('正在上传，请稍后再删除')
    return false
  }
  await together(
    Object.keys(unsent).map((table) => ({
      sql: `delete from ${table} where userno = ?`,
      values: own,
    })),
  )
  toast('删除成功')
  return true
}
