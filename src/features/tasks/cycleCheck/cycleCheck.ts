import { dictionary, findEntry, optionsOf } from '@/common/dictionary'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { isOwn } from '@/common/tasks'
import { showTime } from '@/common/util'
import type { SqlValue } from '@/platform/database'
import { storedText } from '@/platform/storage'

/** What a reader finds at a meter whose periodic check is due. */
export interface CycleCheck {
  /** The reading and the customer that it belongs to, as they are stored. */
  copyId: SqlValue
  clientId: SqlValue
  meterNo: string
  thisTo: string
  /** By its name. */
  cliber: string
  /** By its code, like the meter's type. */
  factory: string
  meterType: string
  remark: string
}

/** What there is to choose from, each with the value that a check keeps. */
export function checkChoices() {
  const calibers = optionsOf(dictionary.kind('caliber'))
  return {
    cliber: calibers.map(({ text }) => ({ text, value: text })),
    factory: optionsOf(dictionary.kind('factory')),
    meterType: optionsOf(dictionary.kind('metertype')),
  }
}

type Source = Pick<
  TableRow<'tb_task_cycle'>,
  'copyId' | 'clientId' | 'meterNo' | 'cliber' | 'factory' | 'meterType'
> &
  Partial<Pick<TableRow<'tb_task_cycle'>, 'thisTo' | 'remark'>>

/** The check that was made for this reading; before there is one, what the reader's task says of the meter. */
export async function findCheck(clientId: string, copyId: string): Promise<CycleCheck | undefined> {
  const meter = 'copyId, clientId, meterNo, cliber, factory, meterType'
  const key = [clientId, copyId]
  const own = isOwn('userNo')
  const [made] = await selectSql<Source>(
    `select ${meter}, thisTo, remark from tb_task_cycle
      where clientId = ? and copyId = ? and ${own.sql} limit 1`,
    'smartphone',
    [...key, ...own.values],
  )
  const [task] = await selectSql<Source>(
    `select ${meter} from tb_task where clientId = ? order by copyId is ? desc, rowid limit 1`,
    'smartphone',
    key,
  )
  const source = made ?? task
  return (
    source && {
      copyId: source.copyId,
      clientId: source.clientId,
      meterNo: text(source.meterNo),
      thisTo: text(source.thisTo),
      cliber: caliberName(source.cliber),
      factory: text(findEntry(source.factory, dictionary.kind('factory'))?.pam),
      meterType: text(findEntry(source.meterType, dictionary.kind('metertype'))?.pam),
      remark: text(source.remark),
    }
  )
}

/** A task may have a calibre's code instead; a number can be the name of one and the code of another. */
function caliberName(value: SqlValue): string {
  const calibers = dictionary.kind('caliber')
  const named = calibers.find(({ pav }) => text(pav) === text(value))
  return text((named ?? findEntry(value, calibers))?.pav ?? value)
}

/** Keeps the check on the phone, to be sent, and lets the customer be read. */
export async function saveCheck(check: CycleCheck): Promise<void> {
  const { copyId, clientId, meterNo, thisTo, cliber, factory, meterType, remark } = check
  const itsOwn = 'copyId is ? and clientId is ?'
  const key = [copyId, clientId]
  const own = isOwn('userNo')
  await together([
    {
      sql: `insert into tb_task_cycle (copyId, clientId, finished, userNo) select ?, ?, 1, ?
        where not exists (select 1 from tb_task_cycle where ${itsOwn} and ${own.sql})`,
      values: [...key, storedText('userno'), ...key, ...own.values],
    },
    {
      sql: `update tb_task_cycle set meterNo = ?, thisTo = ?, cliber = ?, factory = ?, meterType = ?,
        remark = ?, cycleDate = ?, isupload = 0, refusal = null where ${itsOwn} and ${own.sql}`,
      values: [
        meterNo,
        thisTo,
        cliber,
        factory,
        meterType,
        remark,
        showTime(),
        ...key,
        ...own.values,
      ],
    },
    { sql: `update tb_task set cycleFinish = '2' where ${itsOwn}`, values: key },
  ])
}
