import { fileAddress } from '@/api/billForms'
import { getProjectList, type HouseholdRecord, type MeterRecord } from '@/api/households'
import { atMost } from '@/common/atMost'
import { NothingOpened, Problem } from '@/common/problemText'
import type { Condition } from '@/common/sqllite_utils/condition'
import { selectSql, together, type Change } from '@/common/sqllite_utils/sqlutil'
import { flag, listFrom, text } from '@/common/stored'
import { TASK_GONE } from '@/common/tasks'
import { thisArea } from '@/config/thisArea'
import {
  handedOver,
  householdKey,
  householdKeys,
  householdRecord,
  households,
  isHousehold,
  membersOf,
  type KeptHousehold,
} from '@/features/workflow'
import { networkType } from '@/platform/network'
import { storedText } from '@/platform/storage'

export type BuiltHousehold = KeptHousehold & { rowid: number }

/** The upload puts the ids of the photos in. */
const packet = (record: MeterRecord) => JSON.stringify({ ...record, filename: '' })

/** Writes the record into the household's row, where it waits for the next upload. */
export async function keepHousehold(
  billno: string,
  household: HouseholdRecord,
  record: MeterRecord,
): Promise<void> {
  const { sql, values } = isHousehold(billno, household)
  const done = 'uparams = ?, finished = 1, isupload = 0, refusal = null'
  const [{ rowsAffected }] = await together([
    { sql: `update tb_data_list set ${done} where ${sql}`, values: [packet(record), ...values] },
  ])
  if (!rowsAffected) throw new Problem(TASK_GONE)
}

/** The same for one that was built here. If it is on its way, this waits for the answer. */
export async function correctHousehold(row: BuiltHousehold, record: MeterRecord): Promise<void> {
  const waiting = { rowid: row.rowid, name: row.hostusername }
  const change = { uparams: packet(record), refusal: null }
  if ((await households.takeBack(waiting, change, { sure: true })) === 'done') return
  // Once the engine has it, the household is no new one any more.
  await keepHousehold(text(row.billno), householdRecord(row), { ...record, ifvalidbsh: 0 })
}

/** Those of a household that the engine has are these, by their ids. */
function photosAre(ids: readonly string[], billno: string, household: HouseholdRecord): Change[] {
  const owner = { billno, cardno: householdKey(household), userno: storedText('userno') }
  const own = `billno = ? and cardno = ? and userno = ? and isupload is '1'`
  const key = Object.values(owner)
  return [
    {
      sql: `delete from pht_record_billno
        where ${own} and fileid not in (select value from json_each(?))`,
      values: [...key, JSON.stringify(ids)],
    },
    ...ids.map((id) => ({
      sql: `insert into pht_record_billno
          (billno, cardno, userno, isupload, columncode, fileid, iname, ipath, iaddpeople)
        select ?, ?, ?, '1', '', ?, ?, ?, ?
          where not exists (select 1 from pht_record_billno where ${own} and fileid = ?)`,
      values: [...key, id, id, fileAddress({ fileid: id }), household.业主名称, ...key, id],
    })),
  ]
}

const builtHere = async ({ sql, values }: Condition) => {
  const built = `select rowid, * from tb_data_list where ${sql} and finished is 1`
  return (await selectSql<BuiltHousehold>(built, 'smartphone', values))[0]
}

/** The engine has a household like this now. If it was built here, the phone tells the same. */
export async function followEngine(
  household: HouseholdRecord,
  { filename, ...record }: MeterRecord,
): Promise<void> {
  if (!thisArea.isShowAgency) return
  const billno = text(household.单据编号)
  const row = await builtHere(isHousehold(billno, household))
  if (!row) return
  const ids = text(filename).split(',').filter(Boolean)
  await together([
    {
      sql: 'update tb_data_list set uparams = ?, isupload = 1, refusal = null where rowid = ?',
      values: [packet({ ...membersOf(row.uparams), ...record }), row.rowid],
    },
    ...(ids.length ? photosAre(ids, billno, household) : []),
  ])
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

async function askEngine(row: KeptHousehold): Promise<void> {
  const household = householdRecord(row)
  const bill = { billno: text(row.billno), processid: text(membersOf(row.uparams).processid) }
  const part = { page: 1, pagenum: 100 }
  const { data } = await getProjectList(bill, 2, part, { hh: text(row.cardno) })
  const built = listFrom<HouseholdRecord>(data)
  const now = built.find((each) => householdKeys(each).includes(householdKey(household)))
  if (!now) return
  const members = Object.entries(recorded).map(([member, caption]) => [member, text(now[caption])])
  await followEngine(household, Object.fromEntries(members.filter(([, value]) => value)))
}

/** The household that the list has handed over, as the phone has it now, or the engine if it has it already. */
export async function openKeptHousehold() {
  const handed = (handedOver('billDate') ?? {}) as HouseholdRecord
  const wanted = isHousehold(text(handed.单据编号), handed)
  let row = await builtHere(wanted)
  if (row && flag(row.isupload) && networkType() !== 'none') {
    await atMost(PATIENCE, askEngine(row)).catch(console.debug)
    row = await builtHere(wanted)
  }
  if (!row) throw new NothingOpened('请先从施工列表选择住户')
  const bill = { billno: text(row.billno), processid: text(membersOf(row.uparams).processid) }
  return { row, bill, household: householdRecord(row) }
}
