import type { HouseholdRecord, MeterRecord } from '@/api/households'
import type { BillKey } from '@/api/bills'
import type { CustomerName } from '@/common/customer'
import { optionsOf, workflowDictionary } from '@/common/dictionary'
import { text } from '@/common/stored'
import { isLandline, isMobile, NOT_A_MOBILE } from '@/common/util/texts'
import {
  ask,
  codes,
  scanned,
  startAgain,
  type Action,
  type Check,
  type Field,
  type Form,
  type Option,
} from '@/engines/forms'
import type { Photo, PhotoAlbum } from '@/engines/photos'
import { householdKey } from '@/features/workflow'
import { storedText } from '@/platform/storage'

/** What may be recorded about a household. Each page asks for some of it. */
export interface Recorded {
  cardname?: string
  mobileno?: string
  meterno?: string
  newdegree?: string
  factory?: Option
  metertype?: Option
  model?: Option
  /** By its name. */
  caliber?: Option
  oldtime?: string
  newtime?: string
  applyinfo?: string
  photos: Photo[]
}

/** How the pages differ that record a household's meter. */
export interface Manner {
  /** Tells its drafts from those of the others. */
  name: string
  /** What stands there at first. What isn't here isn't asked for. */
  first: Recorded
  /** What is only to be read, by its label. */
  told?: Record<string, string>
  needs: Check<Recorded>[]
  album: PhotoAlbum
  photosLabel?: string
  perPick?: number
  /** So many photos stay with what was built. */
  keeps?: number
  /** Also offers to put back what stood there. */
  resets?: true
  button: string
  /** Asked before it is taken, unless the usual question does. */
  question?: string
  /** Sends the record or keeps it on the phone, and gives the words for the user. */
  take(record: MeterRecord): Promise<string>
  after?: Action<Recorded>['after']
}

const entries = (caption: string) => optionsOf(workflowDictionary.caption(caption))
const choice = (name: 'factory' | 'metertype' | 'model', label: string) => ({
  kind: 'choice' as const,
  name,
  label,
  options: () => entries(label),
})

const fields: Extract<Field<Recorded>, { name: string }>[] = [
  { kind: 'text', name: 'cardname', label: '户名' },
  { kind: 'phone', name: 'mobileno', label: '手机号码' },
  { kind: 'text', name: 'meterno', label: '新表身号', aid: scanned },
  { kind: 'number', name: 'newdegree', label: '新表起度' },
  choice('factory', '水表厂家'),
  choice('metertype', '水表类型'),
  choice('model', '水表型号'),
  {
    kind: 'choice',
    name: 'caliber',
    label: '水表口径',
    marked: true,
    options: () => entries('水表口径').map(({ text }) => ({ text, value: text })),
  },
  { kind: 'date', name: 'oldtime', label: '申请时间', marked: true, years: [60, 2] },
  { kind: 'date', name: 'newtime', label: '结束时间', marked: true, years: [60, 2] },
  { kind: 'longText', name: 'applyinfo', label: '申请原因' },
]

export const householdCustomer = (household: HouseholdRecord): CustomerName => ({
  clientId: household.户号,
  clientName: text(household.户主名称) || household.业主名称,
  address: text(household.用水地址) || household.地址,
})

/** Names the drafts about a household. */
export const draftKey = (household: HouseholdRecord, { billno, processid }: BillKey): string =>
  [billno, processid, householdKey(household)].join(' ')

/** What the engine is told of every household, whatever was recorded. */
const recordOf = (household: HouseholdRecord, bill: BillKey): MeterRecord => ({
  billno: bill.billno,
  formname: '用户档案信息',
  formcode: 'updatemeter',
  userno: storedText('userno'),
  ltdno: storedText('ltdno'),
  processid: bill.processid,
  clientno: text(household.客户编号),
  workno: text(household.工程编号),
})

/** What the office has on record holds, whatever it looks like. */
const phoneNumber = (known: string): Check<Recorded> => ({
  at: 'mobileno',
  text: NOT_A_MOBILE,
  wrong: ({ mobileno = '' }) => !['', known].includes(mobileno) && !isPhone(mobileno),
})

const isPhone = (number: string) => isMobile(number) || isLandline(number)

/** Photos are on record, where a reset must not lose them. */
const typedIn = (first: Recorded): Partial<Recorded> =>
  Object.fromEntries(Object.entries(first).filter(([name]) => name !== 'photos'))

/** The one form in which a household's meter is recorded, corrected or treated in a special way. */
export function meterForm(
  household: HouseholdRecord,
  bill: BillKey,
  manner: Manner,
): Form<Recorded> {
  const { name, first, told = {}, needs, album, perPick, keeps, take, after } = manner
  const { photosLabel = '图片', button, question, resets } = manner
  const lines = Object.entries(told).filter(([, value]) => value)
  return {
    id: `${name} ${draftKey(household, bill)}`,
    customer: householdCustomer(household),
    values: first,
    fields: [
      ...lines.map(([label, value]) => ({ kind: 'line', label, text: () => value }) as const),
      ...fields.filter((field) => field.name in first),
      {
        kind: 'photos',
        name: 'photos',
        label: photosLabel,
        album,
        perPick,
        keeps,
        max: 9,
        whenFull: 'clear and pick',
      },
    ],
    actions: [
      ...(resets ? [startAgain(typedIn(first))] : []),
      {
        text: button,
        before: [
          ...needs,
          ...(first.mobileno === undefined ? [] : [phoneNumber(first.mobileno)]),
          ask(question),
        ],
        run({ photos, ...recorded }) {
          const { photos: filename, ...answers } = codes({ photos, ...recorded })
          return take({ ...recordOf(household, bill), ...answers, filename })
        },
        after,
      },
    ],
  }
}
