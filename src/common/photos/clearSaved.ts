import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { files } from '@/platform/files'
import { SAVED_FOLDER } from './photoName'

/** Removes the pictures that no record still has to send. Photos with a watermark stay. */
export async function clearSaved(): Promise<{ removed: number; failed: number }> {
  const saved = await files.list(SAVED_FOLDER)
  const waiting = await unsentPaths()
  const outcomes = await Promise.allSettled(
    saved.filter((path) => !waiting.has(path)).map((path) => files.remove(path)),
  )
  const failed = outcomes.filter(({ status }) => status === 'rejected').length
  return { removed: outcomes.length - failed, failed }
}

async function unsentPaths(): Promise<Set<string>> {
  // The pictures of bills have a table only where bills are kept on the phone.
  const tables = await selectSql<{ name: string }>(
    `select name from sqlite_master where name in ('pht_record', 'pht_record_billno')`,
  )
  const unsent = tables.map(({ name }) =>
    selectSql<{ ipath: string }>(
      `select ipath from ${name} where coalesce(isupload, '0') <> '1' and ipath is not null`,
    ),
  )
  return new Set((await Promise.all(unsent)).flat().map(({ ipath }) => ipath))
}
