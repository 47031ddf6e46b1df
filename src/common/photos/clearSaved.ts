import { neededByDrafts } from '@/common/drafts'
import type { TableName } from '@/common/sqllite_utils/schema'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { showTimeYMD } from '@/common/util'
import { daysUsed } from '@/platform/clock'
import { files } from '@/platform/files'
import { storage } from '@/platform/storage'
import { INSPECTION_FOLDER, isOnPage, PHOTO_FOLDER, SAVED_FOLDER } from './photoName'

/** Databases that couldn't be read any more lie here, for an administrator. */
export const DAMAGED_FOLDER = '_doc/damaged'

const folders = [SAVED_FOLDER, PHOTO_FOLDER, INSPECTION_FOLDER]

/**
 * Removes the pictures that no record or unfinished form still has to send. Photos with a watermark stay as long
 * as a record names them, unless the phone is full: afterwards no page shows them any more.
 */
export async function clearSaved({ isFull = false } = {}): Promise<{
  removed: number
  failed: number
}> {
  const { records, isInDraft, isNameless } = await whatIsNamed()
  const isSent = (path: string) => records.get(path) === 'sent' && !isInDraft(path)
  const givesSent = [SAVED_FOLDER, ...(isFull ? [PHOTO_FOLDER] : [])]
  const found = folders.map(async (folder) =>
    (await files.list(folder)).filter(
      (path) => isNameless(path) || (givesSent.includes(folder) && isSent(path)),
    ),
  )
  const outcomes = await Promise.allSettled((await Promise.all(found)).flat().map(files.remove))
  const failed = outcomes.filter(({ status }) => status === 'rejected').length
  return { removed: outcomes.length - failed, failed }
}

/**
 * Removes the pictures that nothing names any more, once the start is over. What names them is read before that: a photo
 * that a page has just taken away can still come back.
 */
export async function clearNameless(started: Promise<unknown>): Promise<void> {
  const { isNameless } = await whatIsNamed()
  await started
  const [saved, watermarked, inspected] = await Promise.all(folders.map(files.list))
  const nameless = [...saved, ...watermarked].filter(isNameless)
  for (const path of [...nameless, ...longNameless(inspected.filter(isNameless))])
    await files.remove(path).catch(() => {}) // The next start tries again.
}

async function whatIsNamed() {
  const isInDraft = neededByDrafts()
  const records = await recordedPaths()
  const results = await waitingResults()
  const damage = await lastDamage()
  /** Its reading may be in the damaged database alone. */
  const isFromBefore = (path: string) => damage !== '' && dayOf(path) <= damage
  const isNameless = (path: string) =>
    !records.has(path) &&
    !results.includes(path) &&
    !isFromBefore(path) &&
    !isOnPage(path) &&
    !isInDraft(path)
  return { records, isInDraft, isNameless }
}

const SEEN = 'namelessInspections'
const LASTS = 14

/** An inspection app names its pictures only with its results, and may keep an unfinished form for days. */
function longNameless(paths: string[]): string[] {
  const today = daysUsed()
  const seen = storage.get<Record<string, number>>(SEEN) ?? {}
  const since = Object.fromEntries(paths.map((path) => [path, seen[path] ?? today]))
  storage.remember(SEEN, since)
  return paths.filter((path) => today - since[path] >= LASTS)
}

const dayOf = (path: string) => /\/(\d{8})\//.exec(path)?.[1] ?? ''

/** The day on which a database was put aside; '' if none ever was. */
async function lastDamage(): Promise<string> {
  const last = (await files.list(DAMAGED_FOLDER)).sort().at(-1)
  const time = /\d+/.exec(last ?? '')
  return time ? showTimeYMD(new Date(Number(time[0]))) : ''
}

/** The pictures of bills have a table only where bills are kept on the phone. */
async function selectEach<T>(queries: Partial<Record<TableName, string>>): Promise<T[]> {
  const there = await selectSql<{ name: TableName }>(
    `select name from sqlite_master where name in (select value from json_each(?))`,
    'smartphone',
    [JSON.stringify(Object.keys(queries))],
  )
  return (await Promise.all(there.map(({ name }) => selectSql<T>(queries[name]!)))).flat()
}

/** Results of pump houses and decisions about bills hold the paths of their photos. */
async function waitingResults(): Promise<string> {
  const results = await selectEach<{ result: string }>({
    tb_task_supply: 'select datapacket result from tb_task_supply where finished = 0',
    // eslint-disable-next-line velmora/whose-bills -- everybody's photos stay
    tb_sys_data: 'select answers result from tb_sys_data where answers is not null',
  })
  return results.map(({ result }) => result).join()
}

async function recordedPaths(): Promise<Map<string, 'waiting' | 'sent'>> {
  const paths = (table: TableName) =>
    `select ipath, case when isupload = '1' then 'sent' else 'waiting' end state
      from ${table} where ipath is not null order by state`
  const records = await selectEach<{ ipath: string; state: 'waiting' | 'sent' }>({
    pht_record: paths('pht_record'),
    pht_record_billno: paths('pht_record_billno'),
  })
  return new Map(records.map(({ ipath, state }) => [ipath, state]))
}
