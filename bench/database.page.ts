/*
 * Gives the bench two timed ways to fill `tb_task`: the app's own `insertSql` on the page, and a
 * worker with a database of its own.
 */
import { createTables, dropTable, insertSql } from '@/common/sqllite_utils/sqlutil'
import { columns, tasks } from './database.tasks'

const plain = new Worker(new URL('./database.plain.worker.ts', import.meta.url), { type: 'module' })

const storing = {
  async insertSql(): Promise<number> {
    await createTables()
    await dropTable('tb_task')
    await createTables()
    const start = performance.now()
    await insertSql('tb_task', columns.join(), tasks)
    return performance.now() - start
  },

  valueByValue: () =>
    new Promise<number>((done, failed) => {
      // Each call replaces the handlers, so a second one may start only after the first has
      // settled.
      plain.onmessage = ({ data }) => done(data)
      plain.onerror = failed
      plain.postMessage('store')
    }),
}

declare global {
  interface Window {
    storing: typeof storing
  }
}
window.storing = storing
