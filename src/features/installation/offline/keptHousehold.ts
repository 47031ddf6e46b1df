import { fileAddress } from '@/api/billForms'
import type { HouseholdRecord, MeterRecord } from '@/api/households'
import { atMost } from '@/common/atMost'
import { NothingOpened, Problem } from '@/common/problemText'
import type { Condition } from '@/common/sqllite_utils/condition'
import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { flag, text } from '@/common/stored'
import { TASK_GONE } from '@/common/tasks'
import { aloneWith, doubtsOf } from '@/engines/outbox'
import {
  builtAtEngine,
  builtElsewhereAs,
  handedOver,
  householdKey,
  householdRecord,
  households,
  isHousehold,
  membersOf,
  noteSent,
  type KeptHousehold,
} from '@/features/workflow'
import { RequestFailed } from '@/http/failure'
import { networkType } from '@/platform/network'

export type BuiltHousehold = KeptHousehold & { rowid: number }

/** The record as text. `filename` stays empty: the upload puts the ids of the photos there. */
const packet = (record: MeterRecord) => JSON.stringify({ ...record, filename: '' })

/** Writes the record into the household's row, where it waits for the next upload. `replaced`: a correction's former number. */
export async function keepHousehold(
  billno: string,
  household: HouseholdRecord,
  record: MeterRecord,
  replaced?: string,
): Promise<void> {
  // A colleague may have the phone by now.
  const own = isHousehold(billno, household, text(record.userno))
  const done = 'meterno = coalesce(?, meterno), finished = 1, isupload = 0, refusal = null'
  const [{ rowsAffected }] = await together([
    {
      sql: `update tb_data_list set uparams = ?, ${done} where ${own.sql}`,
      values: [packet(record), replaced ?? null, ...own.values],
    },
  ])
  if (!rowsAffected) throw new Problem(TASK_GONE)
}

/** The same for one that was built here. If it is on its way, this waits for the answer. */
export async function correctHousehold(row: BuiltHousehold, record: MeterRecord): Promise<void> {
  const waiting = { rowid: row.rowid, name: row.hostusername }
  // Once the engine has it, the household is no new one any more.
  const correction = { ...record, ifvalidbsh: 0 }
  const before = text(membersOf(row.uparams).meterno)
  const elsewhere = builtElsewhereAs(text(row.refusal))
  const change = {
    uparams: packet(elsewhere === undefined ? record : correction),
    refusal: null,
    // The numbers that the engine may have: an earlier record may have arrived though no answer came.
    meterno: [...new Set([row.meterno, before, elsewhere])].filter(Boolean).join(),
  }
  const outcome = await households.takeBack(waiting, change, { sure: true })
  if (outcome === 'done') return
  // It waits still, and its maker has gone: he finds the correction in his form again.
  if (outcome === 'colleague') throw new RequestFailed({ statusCode: 401 })
  await keepHousehold(text(row.billno), householdRecord(row), correction, before)
}

/** What the phone has of a household before the engine is asked about it. */
interface Before {
  own: Required<Condition>
  row: BuiltHousehold
  /** The rowids of its photos, as JSON text. */
  photos: string
}

async function keptBefore(own: Required<Condition>): Promise<Before | undefined> {
  const wanted = `select rowid, * from tb_data_list where ${own.sql}`
  const [row] = await selectSql<BuiltHousehold>(wanted, 'smartphone', own.values)
  if (!row) return undefined
  const [{ photos }] = await selectSql<{ photos: string }>(
    `select json_group_array(rowid) photos from pht_record_billno
      where billno = ? and cardno = ? and userno = ?`,
    'smartphone',
    photoKey(row),
  )
  return { own, row, photos }
}

const photoKey = (row: KeptHousehold) => [
  row.billno,
  householdKey(householdRecord(row)),
  row.userno,
]

/**
 * The engine has this record of the household now, and it takes the place of what the phone had: an older record that
 * waited never goes out. What was recorded or photographed meanwhile is newer, and stays.
 */
async function follow(
  { own, row, photos }: Before,
  { filename, ...record }: MeterRecord,
): Promise<void> {
  const uparams = packet({ ...membersOf(row.uparams), ...record })
  const ids = text(filename).split(',').filter(Boolean)
  const hasFollowed = {
    sql: `exists (select 1 from tb_data_list where ${own.sql} and isupload is 1 and uparams = ?)`,
    values: [...own.values, uparams],
  }
  const key = photoKey(row)
  await together([
    {
      sql: `update tb_data_list set uparams = ?, finished = 1, isupload = 1, refusal = null
        where ${own.sql} and uparams is ?`,
      values: [uparams, ...own.values, row.uparams],
    },
    {
      sql: `delete from pht_record_billno where rowid in (select value from json_each(?))
        and coalesce(fileid, '') not in (select value from json_each(?)) and ${hasFollowed.sql}`,
      values: [ids.length ? photos : '[]', JSON.stringify(ids), ...hasFollowed.values],
    },
    ...ids.map((id) => ({
      sql: `insert into pht_record_billno
          (billno, cardno, userno, isupload, columncode, fileid, iname, ipath, iaddpeople)
        select ?, ?, ?, '1', '', ?, ?, ?, ? where ${hasFollowed.sql}
          and not exists (select 1 from pht_record_billno
            where billno = ? and cardno = ? and userno = ? and fileid = ?)`,
      values: [
        ...[...key, id, id, fileAddress({ fileid: id }), row.hostusername],
        ...[...hasFollowed.values, ...key, id],
      ],
    })),
  ])
  doubtsOf('tb_data_list').settle([{ rowid: row.rowid, name: row.hostusername }])
}

/**
 * Records a household at the engine at once. The phone's own record of it isn't sent meanwhile, and then becomes the
 * same, even while the phone keeps no bills: it may keep them again later.
 */
export async function recordAtOnce<R>(
  household: HouseholdRecord,
  record: MeterRecord,
  send: (record: MeterRecord) => Promise<R>,
): Promise<R> {
  const billno = text(household.单据编号)
  const own = isHousehold(billno, household)
  // A phone that has never kept bills lacks the table.
  const kept = () => keptBefore(own).catch(() => undefined)
  const row = (await kept())?.row
  return aloneWith('tb_data_list', row ? [row.rowid] : [], async () => {
    const before = await kept()
    const answer = await send(record)
    noteSent(billno)
    // A download may have brought the household meanwhile, as one to build.
    const now = before ?? (await kept())
    // The engine has it, whatever becomes of this.
    if (now) await follow(now, record).catch(console.debug)
    return answer
  })
}

/** What a form records about a meter, by the engine's word for it. */
const recorded = {
  meterno: '表身号',
  newdegree: '新表起度',
  caliber: '口径',
  factory: '厂家',
  model: '型号',
  metertype: '类型',
  cardname: '户主名称',
  mobileno: '手机号码',
  filename: '施工图片',
} as const

/** Whoever waits longer for the engine's record works on with the phone's. */
const PATIENCE = 8_000

async function askEngine(before: Before): Promise<void> {
  const now = await builtAtEngine(before.row)
  if (!now) return
  const members = Object.entries(recorded).map(([member, caption]) => [member, text(now[caption])])
  await follow(before, Object.fromEntries(members.filter(([, value]) => value)))
}

const isSent = ({ finished, isupload }: KeptHousehold) => flag(finished) && flag(isupload)

/** What the phone has of a household, as the engine has it now if it was sent. */
export async function keptNow(household: HouseholdRecord): Promise<BuiltHousehold | undefined> {
  const own = isHousehold(text(household.单据编号), household)
  const kept = await keptBefore(own)
  if (!kept || !isSent(kept.row) || networkType() === 'none') return kept?.row
  await atMost(PATIENCE, askEngine(kept)).catch(console.debug)
  return (await keptBefore(own))?.row
}

/** The household that the list has handed over. */
export async function openKeptHousehold() {
  const row = await keptNow((handedOver('billDate') ?? {}) as HouseholdRecord)
  if (!row || !flag(row.finished)) throw new NothingOpened('请先从施工列表选择住户')
  const bill = { billno: text(row.billno), processid: text(membersOf(row.uparams).processid) }
  return { row, bill, household: householdRecord(row) }
}
