import { listFrom, type StoredValue } from '@/common/stored'
import { accepted, byEither, bySuccess, postWorkflow, type MisReply } from '@/http/mis'
import { storedText } from '@/platform/storage'
import type { BillKey } from './bills'

/** A household of an installation bill, as the workflow engine lists it: a member a caption. */
export interface HouseholdRecord {
  单据编号?: StoredValue
  工作单号?: StoredValue
  工程编号?: StoredValue
  业务类型?: StoredValue
  申请原因?: StoredValue
  户号?: StoredValue
  /** A new customer has none yet. */
  客户编号?: StoredValue
  业主名称?: StoredValue
  业主证件类型?: StoredValue
  业主证件号码?: StoredValue
  户主名称?: StoredValue
  户主证件类型?: StoredValue
  户主证件号码?: StoredValue
  地址?: StoredValue
  用水地址?: StoredValue
  联系电话?: StoredValue
  手机号码?: StoredValue
  用户类型?: StoredValue
  联系方式?: StoredValue
  水表用途?: StoredValue
  口径?: StoredValue
  厂家?: StoredValue
  型号?: StoredValue
  类型?: StoredValue
  水表口径?: StoredValue
  水表厂家?: StoredValue
  水表型号?: StoredValue
  水表类型?: StoredValue
  表身号?: StoredValue
  新表起度?: StoredValue
  /** The ids of the photos, joined by ",". */
  施工图片?: StoredValue
  /** 1: it is to be built again. */
  验收结果?: StoredValue
  验收备注?: StoredValue
}

interface Part {
  page: number
  pagenum: number
}

interface HouseholdFilter {
  hh?: string
  address?: string
  cardname?: string
}

export type Households = MisReply<HouseholdRecord[] | ''> & {
  totalcount?: StoredValue
  totalsumcount?: StoredValue
}

/** The households of a bill: 1 to build, 2 built. Its lists send the state as text. */
export function getProjectList(
  { billno, processid }: BillKey,
  state: 1 | '1' | '2',
  { page, pagenum }: Part,
  { hh = '', address = '', cardname = '' }: HouseholdFilter = {},
): Promise<Households> {
  const body = {
    billno,
    processid,
    state,
    userno: storedText('userno'),
    flowcode: storedText('formcodeType'),
    ltdno: storedText('ltdno'),
    hh,
    bch: '',
    bsh: '',
    address,
    cardname,
    isbchorder: '',
    bscode: '',
    stepname: '',
    nodetype: '',
    page,
    pagenum,
    issplitpage: '1',
    ifbackfill: state === '2' ? '1' : '0',
  }
  return accepted(
    bySuccess<Households>(postWorkflow('getProjectList', { data: JSON.stringify(body) })),
  )
}

/** The households of a bill whose meters are to be checked. */
export async function getUserWaterList(
  { billno, processid }: BillKey,
  stepid: string,
  pagenums = 20,
  searched?: HouseholdFilter,
): Promise<HouseholdRecord[]> {
  const body = {
    billno,
    processid,
    userno: storedText('userno'),
    ltdno: storedText('ltdno'),
    stepid,
    tbillno: billno,
    isSearch: true,
    start: 0,
    limit: 100,
    cardno: searched?.hh ?? '',
    cardname: searched?.cardname ?? '',
    caliber: '',
    ifbuildfiles: '',
    checkresult: '',
    importype: '',
    pages: 1,
    pagenums,
    isSplitPage: 1,
    ...(searched && { address: searched.address ?? '' }),
  }
  return listFrom((await accepted(postWorkflow('getUserWaterList', body))).data)
}

/** What was recorded about a household's meter. */
export type MeterRecord = Record<string, string | number | undefined>

/** Takes the record of one household. */
export const updateProjectData = (record: MeterRecord) =>
  accepted(bySuccess(postWorkflow('updateProjectData', record, 'json')))

/** The same where bodies travel encrypted. */
export const updateProjectDataNew = (record: MeterRecord) =>
  accepted(bySuccess(postWorkflow('updateProjectDataNew', { data: JSON.stringify(record) })))

/** Takes several or none: a refusal doesn't say which household it means. */
export const batchUpdateProjectData = (records: readonly MeterRecord[]) =>
  accepted(byEither(postWorkflow('batchUpdateProjectData', records, 'json')))

/** Whether a household's new meter is accepted. */
export const updateUserWaterList = (
  { billno, processid }: BillKey,
  checked: { meterno: string; checkresult: 0 | 1; checkremark: string },
) =>
  accepted(
    postWorkflow('updateUserWaterList', {
      billno,
      formname: '用户档案信息',
      userno: storedText('userno'),
      ltdno: storedText('ltdno'),
      processid,
      ...checked,
      checkfiles: '',
    }),
  )
