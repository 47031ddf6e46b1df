import startSqlite from '@sqlite.org/sqlite-wasm'
import { createStatement } from '@/common/sqllite_utils/schema'
import { fileSettings } from '@/platform/database/engine'
import { columns, tasks } from './database.tasks'

const opened = startSqlite().then(async (sqlite) => {
  const pool = await sqlite.installOpfsSAHPoolVfs({ name: 'plain', directory: '/plain' })
  const db = new pool.OpfsSAHPoolDb('/plain.db')
  db.exec(fileSettings)
  return db
})

/** The library as it is: a value bound at a time, one transaction, and no way from the page to here. */
self.onmessage = async () => {
  const db = await opened
  db.exec(`drop table if exists tb_task; ${createStatement('tb_task')}`)
  const start = performance.now()
  db.exec('begin')
  const values = columns.map(() => '?')
  const insert = db.prepare(`insert into tb_task(${columns.join()}) values(${values.join()})`)
  for (const task of tasks) insert.bind(columns.map((column) => String(task[column]))).stepReset()
  insert.finalize()
  db.exec('commit')
  self.postMessage(performance.now() - start)
}
