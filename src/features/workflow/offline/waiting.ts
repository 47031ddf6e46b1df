import { IconFileText, IconHomePlus, IconPhoto } from '@tabler/icons-vue'
import type { Component } from 'vue'
import { takeBillPhotoAway } from '@/common/photos'
import { selectSql, together } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import type { CardContent, Opening, Searched } from '@/engines/lists'
import { askToGiveUp, ON_ITS_WAY } from '@/engines/outbox'
import { billPhotoOutbox } from '@/engines/photos'
import { toast } from '@/platform/dialogs'
import { storedText } from '@/platform/storage'
import { handOver } from '../handOver'
import { rightsAt } from '../lists/toDoBills'
import { householdKeySql, householdRecord, type KeptHousehold } from './householdRows'
import { reopenedBill } from './billRows'
import { handOverRow } from './keptBill'
import { renewBill, renewed } from './mirror'
import { decisions, households } from './billOutboxes'

type Kind = 'decision' | 'refused' | 'household' | 'photos'

/** Something that the phone has and the engine hasn't: what was decided, built or photographed. */
export interface Waiting {
  kind: Kind
  /** Its place in its table. */
  id: number
  billno: string
  processid: string | null
  /** Whose its photos are: the bill's own or those of one household. */
  owner: string
  name: string | null
  /** The title of its bill. */
  title: string | null
  address: string | null
  cardno: string | null
  cardname: string | null
  workno: string | null
  flowcode: string | null
  stepname: string | null
  photos: number
  /** Why the engine didn't take it. */
  refusal: string | null
}

const photosOf = (owner: string, table: string) =>
  `from pht_record_billno photo where photo.userno = ?1 and photo.isupload is not '1'
    and photo.billno = ${table}.billno and photo.cardno = ${owner}`
const ofHousehold = photosOf(householdKeySql('household'), 'household')
const ofBill = photosOf(`'0'`, 'bill')
const refusedPhoto = (photos: string) =>
  `(select '照片未通过：' || photo.refusal ${photos} and photo.refusal is not null limit 1)`

const decided = (kind: Kind, refusal: string, which: string) => `
  select '${kind}' kind, rowid id, billno, processid, '0' owner, title name, title, address, cardno, cardname,
      workno, flowcode, stepname, (select count(*) ${ofBill}) photos, ${refusal} refusal
    from tb_sys_data bill where userno = ?1 and ${which}`

/** Photos are listed with the decision or household that they belong to, or by themselves where none of these waits. */
const everything = `${decided('decision', refusedPhoto(ofBill), 'finished is 1')}
  union all
  select 'household', household.rowid, household.billno, null, ${householdKeySql('household')},
      hostusername, bill.title, coalesce(wateraddress, household.address), household.cardno,
      household.hostusername, household.workno, bill.flowcode, bill.stepname,
      (select count(*) ${ofHousehold}), coalesce(household.refusal, ${refusedPhoto(ofHousehold)})
    from tb_data_list household
      left join tb_sys_data bill on bill.billno = household.billno and bill.userno = ?1
    where household.userno = ?1 and household.finished is 1 and household.isupload is not 1
  union all
  select 'photos', min(photo.rowid), photo.billno, null, photo.cardno,
      iif(photo.cardno = '0', coalesce(bill.title, iaddpeople), iaddpeople), bill.title,
      bill.address, bill.cardno, bill.cardname, bill.workno, bill.flowcode, bill.stepname,
      count(*), max(photo.refusal)
    from pht_record_billno photo
      left join tb_sys_data bill on bill.billno = photo.billno and bill.userno = ?1
    where photo.userno = ?1 and photo.isupload is not '1'
      and not (photo.cardno = '0' and bill.finished is 1)
      and not exists (select 1 from tb_data_list household where household.userno = ?1
        and household.billno = photo.billno and ${householdKeySql('household')} = photo.cardno
        and household.finished is 1 and household.isupload is not 1)
    group by photo.billno, photo.cardno`

/** All of the user's that waits, what was refused first. */
export async function waitingWork(searched: Searched = {}): Promise<Waiting[]> {
  const sql = `select * from (${everything}) order by refusal is null, billno, kind desc`
  const all = await selectSql<Waiting>(sql, 'smartphone', [storedText('userno')])
  const { hh, ...others } = searched
  const wanted = Object.entries({ ...others, ...(hh && { cardno: hh }) })
  return all.filter((row) =>
    wanted.every(([column, typed]) => text(row[column as keyof Waiting]).includes(typed ?? '')),
  )
}

/** The same and, before it, what the engine didn't take: its bill is open again, and stands among those to do. */
export async function allUnsent(): Promise<Waiting[]> {
  const sql = decided('refused', 'refusal', 'finished is 0 and refusal is not null')
  const refused = await selectSql<Waiting>(sql, 'smartphone', [storedText('userno')])
  return [...refused, ...(await waitingWork())]
}

const decision = {
  icon: IconFileText,
  what: '待办处理',
  opens: ({ billno, processid, workno, flowcode, stepname }: Waiting) => ({
    page: '/pages/data/dataDetail',
    query: {
      key: 1,
      billno,
      processid,
      workno,
      flowcode,
      showd: 2,
      ...rightsAt(text(stepname)),
    },
  }),
}

/** What the user calls each, and where it is put right. */
export const waitingKinds: Record<
  Kind,
  { icon: Component; what: string; opens(row: Waiting): Opening }
> = {
  decision,
  refused: decision,
  household: {
    icon: IconHomePlus,
    what: '施工数据',
    opens: () => ({ page: '/pages/business/bnetcopy/ListSubstance' }),
  },
  photos: {
    icon: IconPhoto,
    what: '照片',
    opens: () => ({ page: '/pages/business/bnetcopy/imageUpload' }),
  },
}

function waitingCard({
  kind,
  name,
  title,
  address,
  cardno,
  photos,
  refusal,
}: Waiting): CardContent {
  const { icon, what } = waitingKinds[kind]
  return {
    icon,
    name: text(name) || text(title),
    tags: [{ text: '未上传', kind: 'warn' }],
    lines: [
      { label: '内容：', value: photos && kind !== 'photos' ? `${what}、${photos}张照片` : what },
      ...(kind === 'decision' ? [] : [{ label: '单据：', value: text(title), wide: true }]),
      { label: '地址：', value: text(address), wide: true },
      { label: '户号：', value: text(cardno) },
    ],
    result: refusal ? [{ label: '未通过：', value: refusal, red: true, wide: true }] : undefined,
  }
}

/** The pages of a household find its row in storage. */
async function handOverHousehold({ id }: Waiting): Promise<boolean> {
  const sql = 'select * from tb_data_list where rowid = ?'
  const [row] = await selectSql<KeptHousehold>(sql, 'smartphone', [id])
  if (row) handOver({ billDate: householdRecord(row) })
  return !!row
}

/** What waits opens to be corrected. */
export const waitingList = {
  card: waitingCard,
  opens: (row: Waiting) => waitingKinds[row.kind].opens(row),
  async before(row: Waiting) {
    if (row.kind === 'household') return handOverHousehold(row)
    return row.kind === 'photos' || handOverRow(row.billno, row.kind === 'refused' ? 0 : 1)
  },
}

/** Photos of a bill or of one of its households are being sent. */
async function photosAreOnTheirWay(billno: string, owner: string): Promise<boolean> {
  const photos = await selectSql<{ rowid: number }>(
    `select rowid from pht_record_billno where billno = ? and cardno = ? and userno = ?`,
    'smartphone',
    [billno, owner, storedText('userno')],
  )
  return photos.some(billPhotoOutbox.isOnItsWay)
}

/** Deletes photos of a bill or of one of its households. */
async function dropPhotos(billno: string, owner: string, which = 'true'): Promise<void> {
  const sql = `select ipath from pht_record_billno
    where billno = ? and cardno = ? and userno = ? and ${which}`
  const values = [billno, owner, storedText('userno')]
  for (const { ipath } of await selectSql<{ ipath: string }>(sql, 'smartphone', values)) {
    const { end } = await takeBillPhotoAway(ipath)
    await end().catch(console.debug) // one that came from the engine has no file
  }
}

/** The bill and its households are to be worked on again, as the engine has them now if it can be asked. */
async function beginAgain(billno: string): Promise<void> {
  await renewBill(billno).catch(console.debug)
  renewed.value++
}

/** Gives up what the engine will never take, once the user agrees. */
export async function giveUpWaiting({
  kind,
  id,
  name,
  title,
  billno,
  owner,
}: Waiting): Promise<void> {
  if (kind === 'refused') return giveUpRefused(billno, text(title))
  const areSent = () => photosAreOnTheirWay(billno, owner)
  const boxes = {
    decision: decisions,
    household: households,
    photos: { title: '', giveUp: async () => ((await areSent()) ? 'running' : 'done') },
  } satisfies Record<string, Parameters<typeof askToGiveUp>[0]>
  if (await areSent()) return toast(ON_ITS_WAY)
  const what = `${text(name) || text(title)}的${waitingKinds[kind].what}`
  if (!(await askToGiveUp(boxes[kind], { rowid: id, name }, what))) return
  await dropPhotos(billno, owner, kind === 'photos' ? `isupload is not '1'` : undefined)
  // If its bill has moved on, there is nothing left to build: the household leaves the phone.
  const over = `delete from tb_data_list where rowid = ? and finished is 0
    and billno not in (select billno from tb_sys_data where userno = ?)`
  if (kind === 'household') await together([{ sql: over, values: [id, storedText('userno')] }])
  await beginAgain(billno)
}

/** The same for what was decided about a bill, whether it was refused or still waits. */
export async function giveUpDecision(billno: string): Promise<void> {
  const isDecision = (row: Waiting) => row.billno === billno && waitingKinds[row.kind] === decision
  const row = (await allUnsent()).find(isDecision)
  if (row) await giveUpWaiting(row)
}

/** A decision that was refused: its bill is open again, and begins anew. */
async function giveUpRefused(billno: string, title: string): Promise<void> {
  const userno = storedText('userno')
  const box = {
    title: '',
    async giveUp() {
      await together(reopenedBill(billno, userno))
      return 'done' as const
    },
  }
  const what = `${title}的${waitingKinds.decision.what}`
  if (!(await askToGiveUp(box, { rowid: 0, name: title }, what))) return
  await dropPhotos(billno, '0')
  await beginAgain(billno)
}
