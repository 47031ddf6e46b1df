import { selectSql, together } from '@/common/sqllite_utils/sqlutil'

/** Keeps the results of an inspection until the platform has them; newer ones replace waiting ones. */
export async function keepResults(id: string, results: unknown): Promise<void> {
  const datapacket = JSON.stringify(results)
  const known = await selectSql('select id from tb_task_supply where id = ?', undefined, [id])
  await together([
    known.length
      ? {
          sql: "update tb_task_supply set datapacket = ?, finished = '0', isupload = '0' where id = ?",
          values: [datapacket, id],
        }
      : {
          sql: "insert into tb_task_supply (id, datapacket, finished) values (?, ?, '0')",
          values: [id, datapacket],
        },
  ])
}
