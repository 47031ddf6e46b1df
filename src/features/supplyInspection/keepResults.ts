/*
 * Writes the results of one inspection into the local table tb_task_supply, as an update when the
 * user already has a row for the task and as an insert otherwise.
 */
import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { isOwn } from '@/common/tasks'
import { storedText } from '@/platform/storage'

/** Keeps the results of an inspection until the platform has them; newer ones replace the user's waiting ones. */
export async function keepResults(id: string, results: unknown): Promise<void> {
  const datapacket = JSON.stringify(results)
  const userNo = storedText('userno')
  const own = isOwn('userNo')
  const where = `id = ? and ${own.sql}`
  // The id comes first, as its placeholder does in the condition that look-up and update share.
  const key = [id, ...own.values]
  const known = await selectSql(`select id from tb_task_supply where ${where}`, undefined, key)
  // The update also sets finished and isupload back to '0', so a row that was already sent waits
  // again, beginning with its photos.
  await together([
    known.length
      ? {
          sql: `update tb_task_supply set datapacket = ?, finished = '0', isupload = '0', userNo = ?
            where ${where}`,
          values: [datapacket, userNo, ...key],
        }
      : {
          sql: `insert into tb_task_supply (id, datapacket, finished, userNo) values (?, ?, '0', ?)`,
          values: [id, datapacket, userNo],
        },
  ])
}
