import { isInDraft } from '@/common/drafts'
import { createTables_supply, selectSql } from '@/common/sqllite_utils/sqlutil'
import { files } from '@/platform/files'
import { PHOTO_FOLDER, SAVED_FOLDER, INSPECTION_FOLDER } from './photoName'

/**
 * Removes the pictures that no record or unfinished form still has to send. Photos with a watermark stay as long
 * as a record names them; afterwards no page shows them any more.
 */
export async function clearSaved(): Promise<{ removed: number; failed: number }> {
  const folders = [SAVED_FOLDER, PHOTO_FOLDER, INSPECTION_FOLDER]
  const [saved, watermarked, inspected] = await Promise.all(folders.map(files.list))
  const records = await recordedPaths()
  const inspections = await waitingInspections()
  const outcomes = await Promise.allSettled(
    [
      ...saved.filter((path) => records.get(path) !== 'waiting' && !isInDraft(path)),
      ...watermarked.filter((path) => !records.has(path)),
      ...inspected.filter((path) => !inspections.includes(path)),
    ].map(files.remove),
  )
  const failed = outcomes.filter(({ status }) => status === 'rejected').length
  return { removed: outcomes.length - failed, failed }
}

/** What has still to be sent about pump houses. The results hold the paths of their photos. */
async function waitingInspections(): Promise<string> {
  await createTables_supply()
  const waiting = await selectSql<{ datapacket: string }>(
    'select datapacket from tb_task_supply where finished = 0',
  )
  return waiting.map(({ datapacket }) => datapacket).join()
}

async function recordedPaths(): Promise<Map<string, 'waiting' | 'sent'>> {
  // The pictures of bills have a table only where bills are kept on the phone.
  const tables = await selectSql<{ name: string }>(
    `select name from sqlite_master where name in ('pht_record', 'pht_record_billno')`,
  )
  const records = tables.map(({ name }) =>
    selectSql<{ ipath: string; state: 'waiting' | 'sent' }>(
      `select ipath, case when isupload = '1' then 'sent' else 'waiting' end state
        from ${name} where ipath is not null order by state`,
    ),
  )
  return new Map((await Promise.all(records)).flat().map(({ ipath, state }) => [ipath, state]))
}
