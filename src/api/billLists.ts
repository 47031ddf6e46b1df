import type { StoredValue } from '@/common/stored'
import { settings } from '@/config/settings'
import { thisArea } from '@/config/thisArea'
import { postWorkflow, type MisReply } from '@/http/mis'
import { storedText } from '@/platform/storage'

/** A bill as the workflow engine lists it: a member a caption. */
export type BillRow = Partial<
  Record<
    | '单据编号'
    | '处理编号'
    | '流程编码'
    | '流程名称'
    /** "2": an installation, which has households. */
    | '流程类型'
    | '节点类型'
    | '工作单号'
    | '工程编号'
    | '户号'
    | '户名'
    | '主体名称'
    | '地址'
    | '标题'
    | '当前节点'
    | '当前步骤'
    /** "2": it was returned. */
    | '上一处理结果'
    | '提交人'
    | '受理时间'
    | '反应来源'
    /** "1": it is. */
    | '是否超时'
    /** "9": it is. */
    | '是否预警'
    | '单据状态'
    /** From "0", which is the most urgent, to "3". */
    | 'billlevel'
    | '经度'
    | '纬度',
    StoredValue
  >
>

interface Part {
  page: number
  pagenum: number
}

export interface BillFilter {
  /** One flow, or several joined by ",". Without it all in which the user takes part. */
  flowcode?: string
  /** The customer's number. */
  hh?: string
  cardname?: string
  address?: string
  workno?: string
  stepname?: string
  nodetype?: string
}

/** "" stands for no rows. */
export type BillRows = MisReply<BillRow[] | ''> & { totalcount?: StoredValue }

const user = () => ({ userno: storedText('userno'), ltdno: storedText('ltdno') })

const filtered = (filter: BillFilter | undefined, { page, pagenum }: Part) => {
  const open = { hh: '', bch: '', bsh: '', address: '' }
  const flowcode = storedText('formcodeType')
  const order = { isbchorder: '', bscode: '', stepname: '' }
  return { ...user(), flowcode, ...open, ...order, ...filter, page, pagenum, issplitpage: '1' }
}

/** The bills that wait for the user. A search sends all its conditions, also the empty ones. */
export const getSelfUserTask = (
  searched: BillFilter | undefined,
  part: Part,
): Promise<BillRows> => {
  const also = searched ? { isOverTime: '', nodetype: '', workno: '' } : { total: 0 }
  const filter = { cardname: '', ...searched }
  return postWorkflow('getSelfUserTask', { ...also, ...filtered(filter, part) })
}

/** The same for the list of work on site, which isn't searched by a customer's name. */
export const getSiteTasks = (
  searched: Pick<BillFilter, 'hh' | 'address' | 'nodetype'> | undefined,
  part: Part,
): Promise<BillRows> =>
  postWorkflow('getSelfUserTask', filtered(searched && { nodetype: '', ...searched }, part))

export type BillTotal = Pick<BillRows, 'totalcount'>

export const getSelfUserTaskCount = () => postWorkflow<BillTotal>('getSelfUserTaskCount', user())

/** The bills of all flows in which the user takes part, whoever has them now. */
export const getBusMonitorBillist = (filter: BillFilter, part: Part): Promise<BillRows> =>
  postWorkflow('getBusMonitorBillist', filtered({ cardname: '', ...filter }, part))

/** The same, searched by whatever is known of a bill. Only what was filled in is sent. */
export const findBills = (
  filter: Pick<BillFilter, 'cardname' | 'workno' | 'address' | 'flowcode' | 'stepname'> & {
    cardno?: string
  },
  { page, pagenum }: Part,
): Promise<BillRows> =>
  postWorkflow('getBusMonitorBillist', {
    userno: storedText('userno'),
    appID: settings.appId,
    ltdno: storedText('ltdno'),
    isSplit: 1,
    billstatus: thisArea.billstatus ?? '',
    page,
    pageNum: pagenum,
    ...filter,
  })

/** The bills that the user has handled. */
export const getBusFinishBillist = (
  searched: Pick<BillFilter, 'hh' | 'cardname' | 'address' | 'nodetype'> | undefined,
  { page, pagenum }: Part,
): Promise<BillRows> => {
  const filter = searched
    ? { hh: '', address: '', cardname: '', nodetype: '', ...searched }
    : { bscode: '', billstatus: '' }
  const body = { ...user(), ...filter, page, pagenum, issplitpage: '1' }
  return postWorkflow('getBusFinishBillist', body)
}

/** The same by their state, as one utility's engine lists them. */
export const getTaskInfoForOq = (
  filter: Pick<BillFilter, 'hh' | 'cardname' | 'address' | 'workno'> & { bsh?: string },
  { page, pagenum }: Part,
  type: string,
): Promise<BillRows> => {
  const open = { address: '', cardname: '', hh: '', bsh: '', workno: '' }
  const body = { ...user(), ...open, ...filter, page, pagenum, issplitpage: '1', type }
  return postWorkflow('getTaskInfoForOq', body)
}

/** How many there are in each state. */
export const getTaskCountForOq = () =>
  postWorkflow<Record<string, StoredValue>>('getTaskCountForOq', { userno: storedText('userno') })
