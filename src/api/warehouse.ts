import { text, type StoredValue } from '@/common/stored'
import { settings } from '@/config/settings'
import type { RequestOptions } from '@/http/client'
import { Refused, RequestFailed, wordsOf } from '@/http/failure'
import { httpUtil } from '@/http/httpUtil'
import { bodyOf } from '@/http/mis'
import { uploadFiles } from '@/http/upload'
import { absoluteUrl } from '@/platform/http'
import { storedText } from '@/platform/storage'

const uploadUrl = absoluteUrl(settings.warehouseUrl)

/** A member with a code has its name beside it, in a member that ends in "Text". */
export interface Meter {
  meterNo: string
  meterFactory?: string
  meterFactoryText?: string
  meterType?: string
  meterTypeText?: string
  caliber?: string
  caliberText?: string
  contractNo?: string
  /** Only a meter that is in stock, or was, has one. */
  id?: StoredValue
  /** 2: it can't go out, for the reason that `state` tells. */
  waterMeterStatus?: StoredValue
  state?: StoredValue
}

export interface Contract {
  id: StoredValue
  contractNo: string
  purchaseUnitText?: string
}

export interface WarehouseFile {
  ossId: string
  url?: string
  uuid?: string
}

type Coded<Member extends string> = Partial<Record<Member | `${Member}Text`, StoredValue>>

/** What was filled in for a booking, in either direction. */
interface BookingForm extends Coded<
  'inboundType' | 'outboundType' | 'handleKeeper' | 'warehouse' | 'warehouseKeeper' | 'useUnit'
> {
  quantity?: StoredValue
  meterUsage?: StoredValue
  remark?: StoredValue
  contractId?: StoredValue
  contractNo?: StoredValue
  contractNos?: StoredValue
  purchaseUnit?: StoredValue
  fileList?: WarehouseFile[]
  bindingType?: StoredValue
  bindingNumS?: StoredValue
  workflowIdS?: StoredValue
  bindingMeterTotal?: StoredValue
  bindingOutMeterTotal?: StoredValue
}

/** A booking that the user has put together. */
export interface Staging extends BookingForm {
  meterInfoList: Meter[]
}

/** Meters of the same type, maker and caliber. */
export interface StagedKind {
  meterTypeText?: string
  meterFactoryText?: string
  caliberText?: string
  total: number
  ifHighlight?: boolean
}

export interface StagingSummary {
  total: number
  caliberTotalList: { caliber: string | number; total: number }[]
  meterInfoVOList: StagedKind[]
}

/** A booking that was made. */
export interface StockRecord extends BookingForm {
  inboundId?: StoredValue
  inboundBatch?: StoredValue
  inboundDate?: StoredValue
  outboundId?: StoredValue
  outboundBatch?: StoredValue
  outboundDate?: StoredValue
  purchaseUnitText?: StoredValue
}

export interface StockRecords {
  records: StockRecord[]
}

export interface WorkOrder {
  workflowId: string
  workflowName: string
  objectName: string
  bindingNum: string
  createdDate: string
}

export interface WorkOrders {
  records: WorkOrder[]
  total: number
}

export interface OrderFilter {
  workflowId: string
  workflowName: string
  objectName: string
  createTime: string
  bindingNum: string
}

/** How many meters are needed, how many of them have left and how many still wait. */
interface Counts {
  meterTotalNum: number
  outboundNum: number
  waitOutboundNum: number
}

export interface NeededKind extends Counts {
  meterType: string
  meterTypeText: string
  caliberText: string
}

/** What work orders need, as sums and for each kind of meter. */
export interface OrderCounts extends Counts {
  tbWorkflowMeterInfoDTOS: NeededKind[]
}

interface Binding {
  outboundType: string
  bindingType: string
}

/** The warehouse says no with status 500, too, and tells why; without a word it has fallen over. */
function asRefusal(error: unknown): never {
  const reply = error instanceof RequestFailed ? error.reply : {}
  throw reply.statusCode === 500 && wordsOf(reply) ? new Refused(reply) : error
}

type Options = Pick<RequestOptions, 'header' | 'once'>

function post<T>(path: string, data?: unknown, options?: Options): Promise<T> {
  const baseUrl = `${uploadUrl}wms-api`
  return bodyOf(
    httpUtil.request<T>({ url: `/api/v1/${path}`, baseUrl, method: 'POST', data, ...options }),
  ).catch(asRefusal)
}

const postJson = <T>(path: string, data: unknown, options?: Options) =>
  post<T>(path, data, { header: { 'Content-Type': 'application/json' }, ...options })

/** Where the warehouse knows nothing, its answer may be empty. */
const listOf = async <T>(request: Promise<T[] | '' | null>) => (await request) || []

/** Their numbers are texts in the app, whatever the warehouse writes them as. */
const metersIn = (found: Meter[] | '' | null) =>
  (found || []).map((meter) => ({ ...meter, meterNo: text(meter.meterNo) }))

/** An entry of a list to choose from. */
export interface WarehouseChoice {
  info: string
  code: StoredValue
}

export const getComJsonData = (wbName: string) =>
  listOf(post<WarehouseChoice[]>('combo/getComJsonData', { wbName }))

export const getContractIdAndNoByNo = (contractNo: string) =>
  listOf(post<Contract[]>('contract/getContractIdAndNoByNo', { contractNo }))

/** The meters with these numbers, as far as the warehouse knows them. Also for meters that go out. */
export const getMeterInfoByMeterNo = (numbers: string[]) =>
  postJson<Meter[]>('meterInBound/getMeterInfoByMeterNo', numbers).then(metersIn)

export const selectMeterInfoStaging = () =>
  post<Meter[]>('meterInBound/selectMeterInfoStaging').then(metersIn)

export const updateMeterInfoStaging = (meters: (Meter & { oldMeterNo: string })[]) =>
  postJson<unknown>('meterInBound/updateMeterInfoStaging', meters)

/**
 * Bookings in one direction. The warehouse keeps one staging a user: `book` takes it as `staged` gave it, so that
 * nobody books what he hasn't seen.
 */
function bookings(side: 'In' | 'Out') {
  const at = `meter${side}Bound`
  const id = side === 'In' ? 'inboundId' : 'outboundId'
  return {
    /** May come twice: it takes the former one's place. */
    stage: (staging: object) =>
      postJson<unknown>(`${at}/meter${side}BoundStaging`, staging, { once: false }),
    /** Without a staging the answer is empty. */
    async staged() {
      const staging = await post<Staging | '' | null>(`${at}/selectMeter${side}BoundStaging`)
      return staging && { ...staging, meterInfoList: metersIn(staging.meterInfoList) }
    },
    summary: () => post<StagingSummary>(`${at}/getMeter${side}BoundStaging`),
    drop: () => post<unknown>(`${at}/deleteMeter${side}BoundStaging`),
    book: (staging: Staging) => postJson<unknown>(`${at}/meter${side}Bound`, staging),
    /** The user's own bookings. */
    records: (filters: Record<string, string>) =>
      postJson<StockRecords>(`${at}/getSelfMeter${side}BoundList`, {
        ...filters,
        platform: 'app',
      }),
    metersOf: (boundId: string) =>
      post<Meter[]>(`${at}/getMeterInfoListBy${side}boundId`, { [id]: boundId }).then(metersIn),
  }
}

export const inBound = bookings('In')
export const outBound = bookings('Out')

/** Work orders that meters can leave for. */
export const getWorkflowMeterInfoList = (filter: OrderFilter, page: number, binding: Binding) => {
  const { workflowId, workflowName, objectName, createTime, bindingNum } = filter
  const wanted = { workflowId, workflowName, objectName, createTime, bindingNum }
  const body = { ...wanted, page, size: 10, ...binding }
  return postJson<WorkOrders>('workflowMeter/getWorkflowMeterInfoList', body)
}

export const getWorkflowMeterCountInfoList = (
  orders: { bindingNum: string } | { workflowIdS: string[] },
  { outboundType, bindingType }: Binding,
) =>
  postJson<OrderCounts>('workflowMeter/getWorkflowMeterCountInfoList', {
    ...orders,
    page: 1,
    size: 20,
    outboundType,
    bindingType,
  })

/** Rejects when the store didn't take the file. */
export async function storeFile(file: Blob, filename: string): Promise<WarehouseFile> {
  const header = {
    'x-tenantid-header': storedText('tenantId'),
    Authorization: `Bearer ${storedText('token')}`,
  }
  const url = `${uploadUrl}oss-api/api/v1/file/file-url`
  const reply = await uploadFiles<WarehouseFile>(
    url,
    [{ name: 'file', file, filename }],
    {},
    { header },
  )
  if (reply.statusCode !== 200 || !reply.data?.ossId) throw new RequestFailed(reply)
  return reply.data
}

export async function readFile(ossId: string): Promise<Blob> {
  const url = `oss-api/api/v1/file?fileId=${encodeURIComponent(ossId)}`
  const request = { url, baseUrl: uploadUrl, responseType: 'arraybuffer' } as const
  return new Blob([await bodyOf(httpUtil.request<ArrayBuffer>(request))])
}
