import type { BillKey } from '@/api/bills'
import {
  updateProjectData,
  updateProjectDataNew,
  type HouseholdRecord,
  type MeterRecord,
} from '@/api/households'
import { optionsOf, workflowDictionary } from '@/common/dictionary'
import { atMost } from '@/common/atMost'
import { pointOnSite } from '@/common/position'
import { flag, text } from '@/common/stored'
import { thisArea } from '@/config/thisArea'
import { optionOf } from '@/engines/forms'
import { billPhotos, workflowPhotos } from '@/engines/photos'
import { householdKey, KEPT, membersOf, photosOnServer } from '@/features/workflow'
import { navigation } from '@/platform/navigation'
import {
  correctHousehold,
  keepHousehold,
  keptNow,
  recordAtOnce,
  type BuiltHousehold,
} from '../offline/keptHousehold'
import type { Manner } from './meterForm'

const byName = (name: unknown) => (text(name) ? { text: text(name), value: text(name) } : undefined)

const toEngine = async (record: MeterRecord) => text((await updateProjectData(record)).msg)

const photosOnPhone = (household: HouseholdRecord, billno: string) =>
  billPhotos({
    billno,
    household: householdKey(household),
    clientno: text(household.客户编号),
    owner: text(household.业主名称),
  })

/** Why a household is to be built again. */
const verdict = (household: HouseholdRecord): Record<string, string> =>
  flag(household.验收结果) ? { 验收结果: '未通过', 验收备注: text(household.验收备注) } : {}

const newMeter = (household: HouseholdRecord): Omit<Manner, 'album' | 'take'> => ({
  name: 'new meter',
  told: verdict(household),
  first: {
    cardname: text(household.业主名称),
    mobileno: text(household.手机号码),
    meterno: '',
    newdegree: '0',
    caliber: byName(household.口径),
    photos: [],
  },
  needs: [
    { at: 'cardname', text: '请填写户主名称' },
    { at: 'meterno', text: '请填写新表身号' },
    { at: 'newdegree', text: '请填写新表起度' },
    { at: 'photos', text: '请先拍照' },
  ],
  button: '提交',
})

/** So many ms the first position may take: the form is open for a while anyway. */
const FIX = 60_000
/** If there is none when the form is sent, it waits no more than so many ms, and goes without. */
const LAST_CHANCE = 1000

/** Leaves out the numbers that the office hasn't given the household yet. */
const numbered = ({ clientno, workno, ...record }: MeterRecord): MeterRecord => ({
  ...record,
  ...(clientno && { clientno }),
  ...(workno && { workno }),
})

/** Makes the whole record of a new meter. Where the work is done is asked for at once. */
function builder(household: HouseholdRecord) {
  const point = pointOnSite(FIX)
  return async (record: MeterRecord): Promise<MeterRecord> => ({
    factory: '',
    model: '',
    metertype: '',
    installdeptno: '',
    ...numbered(record),
    meteruse: text(household.水表用途),
    ifvalidbsh: 1,
    gpspoint: (await atMost(LAST_CHANCE, point)) ?? '',
  })
}

/** A household whose new meter has just been fitted. */
export function newMeterOnline(household: HouseholdRecord): Manner {
  const built = builder(household)
  return {
    ...newMeter(household),
    album: workflowPhotos(),
    async take(record) {
      const send = thisArea.encryptino ? updateProjectDataNew : updateProjectData
      return text((await recordAtOnce(household, await built(record), send)).msg)
    },
  }
}

/** The same without a network. */
export function newMeterOffline(household: HouseholdRecord, { billno }: BillKey): Manner {
  const built = builder(household)
  return {
    ...newMeter(household),
    album: photosOnPhone(household, billno),
    async take(record) {
      await keepHousehold(billno, household, await built(record))
      return KEPT
    },
  }
}

/** A household that the engine counts as built already. */
export const correction = (household: HouseholdRecord): Manner => ({
  name: 'built meter',
  first: {
    cardname: text(household.户主名称),
    mobileno: text(household.手机号码),
    meterno: text(household.表身号),
    newdegree: text(household.新表起度),
    photos: photosOnServer(text(household.施工图片)),
  },
  needs: [
    { at: 'meterno', text: '请添加新表身号' },
    { at: 'newdegree', text: '请添加新表起度' },
    { at: 'photos', text: '请先拍照' },
  ],
  album: workflowPhotos(undefined, '100'),
  photosLabel: '施工图片',
  button: '修改提交',
  question: '是否提交修改数据',
  take: (record) =>
    recordAtOnce(household, record, () =>
      toEngine({
        ...record,
        caliber: text(household.口径),
        factory: text(household.厂家),
        model: text(household.型号),
        metertype: text(household.类型),
        ifvalidbsh: 0,
      }),
    ),
})

export const specialTreatment = (household: HouseholdRecord): Manner => ({
  name: 'special treatment',
  first: {
    oldtime: '',
    newtime: '',
    applyinfo: text(household.申请原因),
    // What is sent takes the place of those that the engine has.
    photos: photosOnServer(text(household.施工图片)),
  },
  told: { 单据编号: text(household.单据编号), 业务类型: text(household.业务类型) },
  needs: [],
  album: workflowPhotos(undefined, '100'),
  button: '提交数据',
  async take(record) {
    const told = await toEngine({
      ...numbered(record),
      caliber: text(household.水表口径),
      meteruse: text(household.水表用途),
      ifvalidbsh: 0,
    })
    if (thisArea.isShowAgency) void keptNow(household).catch(console.debug)
    return told
  },
  // Below the household lies the list of its bill.
  after: () => navigation.back(2),
})

/** A household that was built without a network, before or after it was sent. */
export function correctionOffline(household: HouseholdRecord, row: BuiltHousehold): Manner {
  const kept = membersOf(row.uparams)
  const chosen = (member: string, caption: string) =>
    optionOf(text(kept[member]), optionsOf(workflowDictionary.caption(caption)))
  return {
    name: 'kept meter',
    first: {
      meterno: text(kept.meterno),
      newdegree: text(kept.newdegree),
      factory: chosen('factory', '水表厂家'),
      metertype: chosen('metertype', '水表类型'),
      model: chosen('model', '水表型号'),
      caliber: byName(kept.caliber),
      photos: [],
    },
    told: {
      联系电话: text(household.联系电话) || text(household.手机号码),
      ...verdict(household),
    },
    needs: [
      { at: 'meterno', text: '请添加新表身号' },
      { at: 'newdegree', text: '请添加新表起度' },
      { at: 'caliber', text: '请添加新表口径' },
      { at: 'factory', text: '请添加水表厂家' },
      { at: 'model', text: '请添加水表型号' },
      { at: 'metertype', text: '请添加水表类型' },
    ],
    album: photosOnPhone(household, text(row.billno)),
    keeps: 1,
    resets: true,
    button: '保存',
    async take(record) {
      await correctHousehold(row, { ...kept, ...record })
      return KEPT
    },
  }
}
