import { batchUpdateProjectData } from '@/api/households'
import { problemText } from '@/common/problemText'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { flag, text } from '@/common/stored'
import { outbox, round, type Sent } from '@/engines/outbox'
import { billPhotoOutbox } from '@/engines/photos'
import { isUnanswered } from '@/http/attempt'
import { RequestFailed } from '@/http/failure'
import { storedText } from '@/platform/storage'
import { isStillWith } from '@/store/user'
import { deal } from '../decisions/deal'
import { noteSent } from '../decisions/justSent'
import { isHandled, NOT_TAKEN } from '../decisions/mayGoOut'
import { photosAsJson, withPhotos } from './decisionPhotos'
import { builtAtEngine } from './engineBills'
import { householdKeySql, membersOf, type KeptHousehold } from './householdRows'

const taken = { refused: [], message: '' }

const photosOf = (table: string, owner: string) =>
  `from pht_record_billno photo where photo.billno = ${table}.billno
    and photo.userno is ${table}.userno and photo.cardno = ${owner}`
const ofHousehold = photosOf('tb_data_list', householdKeySql())
const ofBill = photosOf('tb_sys_data', `'0'`)

const BUILT_ELSEWHERE = '该户已施工，表身号为'
/** The meter number under which somebody else has built the household, if that is why it was refused. */
export const builtElsewhereAs = (refusal: string): string | undefined =>
  refusal.startsWith(BUILT_ELSEWHERE) ? refusal.slice(BUILT_ELSEWHERE.length) : undefined

/**
 * The engine lets any record of a household replace the one that it has. So one that has waited goes out only if its
 * maker knows the meter number there: `meterno` holds those that he has replaced, joined by ",". Gives why it stays.
 */
async function builtElsewhere(row: KeptHousehold): Promise<string> {
  const { ifvalidbsh, meterno } = membersOf(row.uparams)
  // An earlier version of the app didn't note what a correction replaces.
  if (!flag(ifvalidbsh) && !row.meterno) return ''
  const now = await builtAtEngine(row).catch((error: unknown) => {
    if (isUnanswered(error)) throw error
  })
  const there = text(now?.表身号)
  const isKnown = ['', ...text(row.meterno).split(','), text(meterno)].includes(there)
  return isKnown ? '' : `${BUILT_ELSEWHERE}${there}`
}

/** Built households. The answer to a packet of several wouldn't tell which one is refused. */
export const households = outbox({
  title: '施工数据',
  table: 'tb_data_list',
  owner: 'userno',
  columns: [
    'billno',
    'hostusername',
    'clientno',
    'cardno',
    'wateraddress',
    'address',
    'meterno',
    'uparams',
  ],
  name: 'hostusername',
  gathers: {
    photos: `select group_concat(fileid) from (select fileid ${ofHousehold} order by photo.rowid)`,
  },
  after: {
    sql: `not exists (select 1 ${ofHousehold} and photo.isupload is not '1')`,
    otherwise: '照片未上传',
  },
  singly: 3,
  givenUp: { finished: 0, uparams: null },
  async post([{ photos, ...row }]) {
    const { billno, uparams } = row
    const message = await builtElsewhere(row)
    if (message) return { refused: 'all', message }
    await batchUpdateProjectData([{ ...membersOf(uparams), filename: text(photos) }])
    noteSent(text(billno))
    return taken
  },
})

/** What is only saved stays with the user, who goes on with it at the same step. */
export const isSaved = ({ dealtype }: Record<string, unknown>): boolean => dealtype === '2'

/** What was decided about bills. Their households have to be there before. */
export const decisions = outbox({
  title: '待办数据',
  table: 'tb_sys_data',
  owner: 'userno',
  columns: ['billno', 'title', 'stepname', 'uparams', 'userno', 'paramdata'],
  name: 'title',
  gathers: { photos: photosAsJson(ofBill) },
  after: {
    sql: `not exists (select 1 ${ofBill} and photo.isupload is not '1') and not exists (
      select 1 from tb_data_list household where household.billno = tb_sys_data.billno
        and household.userno is tb_sys_data.userno
        and household.finished is 1 and household.isupload is not 1)`,
    otherwise: '照片或施工数据未上传',
  },
  singly: 1,
  async post([{ billno, stepname, uparams, photos, paramdata }], isAgain) {
    const maker = storedText('userno')
    const { decision: named, lacks } = withPhotos(uparams, paramdata, photos)
    // If the decision went out before, the engine may have taken it: then nothing is missing.
    if (lacks && !isAgain) return { refused: 'all', message: lacks }
    const decision = { processid: '', ...named, billno: text(billno) }
    const dealing = deal(decision, text(stepname), { isAgain, isOnCopy: true })
    const message = await dealing.catch((error: unknown) => {
      if (!isHandled(problemText(error))) throw error
      return NOT_TAKEN
    })
    // Its maker no longer has the phone: it waits until he sends it again, and hears these words himself.
    if (message && !isStillWith(maker)) throw new RequestFailed({ statusCode: 401 })
    return message ? { refused: 'all', message } : taken
  },
  taken: ({ uparams }) =>
    isSaved(membersOf(uparams))
      ? { finished: 0, isupload: 0, uparams: null, answers: null, paramdata: null }
      : 'gone',
  givenUp: { finished: 0, uparams: null, answers: null },
  // The bill is open again, with what was entered, unless somebody else has handled it.
  refused: (_, reason) => (isHandled(reason) ? 'gone' : { finished: 0 }),
  // The photos go, too, or the bill's next step would send them again.
  also: ([{ billno, userno }]) => [
    {
      sql: `delete from pht_record_billno where billno = ? and userno is ? and cardno = '0'`,
      values: [billno, userno],
    },
  ],
})

/** True for a photo without which a decision that waits can't go out. */
export async function isNeededByDecision(path: string): Promise<boolean> {
  const others = photosAsJson(`${ofBill} and photo.ipath is not ?1`)
  // eslint-disable-next-line velmora/whose-bills -- the photo's user has the bill, too
  const sql = `select uparams, paramdata, (${others}) photos from tb_sys_data
    where finished is 1 and exists (select 1 ${ofBill} and photo.ipath = ?1)`
  const rows = await selectSql<Record<string, unknown>>(sql, 'smartphone', [path])
  return rows.some(({ uparams, paramdata, photos }) => withPhotos(uparams, paramdata, photos).lacks)
}

/** All that was done without a network, from whichever page. */
export const offlineWork = round(billPhotoOutbox, households, decisions)

const ofBillNumber = (billno: string) => ({ sql: 'billno = ?', values: [billno] })

/** The households of one bill, for a decision that must not come before them. */
export async function sendHouseholds(billno: string): Promise<Sent> {
  await billPhotoOutbox.send(ofBillNumber(billno))
  return households.send(ofBillNumber(billno))
}

/** What was decided about one bill, after all that it needs. */
export async function sendDecision(billno: string): Promise<Sent> {
  await sendHouseholds(billno)
  return decisions.send(ofBillNumber(billno))
}
