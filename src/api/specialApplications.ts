import type { StoredValue } from '@/common/stored'
import { accepted, bySuccess, postWorkflow } from '@/http/mis'
import { settings } from '@/config/settings'
import { storedText } from '@/platform/storage'
import type { BillKey } from './bills'

/** Asks to treat a bill in a special way: a delay, a pause, an end, a resumption, a meter. */
export type SpecialApplication = Partial<
  Record<
    | '延时编号'
    | '单据编号'
    | '处理编号'
    | '工程编号'
    | '工程名称'
    | '工程地址'
    | '申请人'
    | '申请时间'
    | '计划完成时间'
    /** When the bill had to be done before. */
    | '原始完成时间'
    | '申请完成时间'
    | '申请原因'
    /** 未审批 until somebody has decided. */
    | '审批结果'
    /** The code of its kind. */
    | '业务类型',
    StoredValue
  >
>

/** What the list of work orders tells of a delay, beside the order itself. */
export type DelayOfOrder = Pick<SpecialApplication, '延时编号' | '业务类型' | '申请原因'> & {
  新到场时限?: StoredValue
  新完成时限?: StoredValue
}

export const saveDelayed = ({
  oldtime,
  newtime,
  ...application
}: BillKey & {
  /** What the times mean hangs on the kind. */
  oldtime: string
  oldadvantime?: string
  newtime: string
  /** When somebody has to be there. */
  advantime: string
  applyinfo: string
  verifiertype: string
}) => {
  const userno = storedText('userno')
  const ltdno = storedText('ltdno') || 1
  const sender = { appId: settings.appId, ltdno, userno }
  const packet = { ...sender, oldtime, newtime, ...application, applyman: userno }
  return accepted(bySuccess(postWorkflow('saveDelayed', { data: JSON.stringify(packet) })))
}

/** The applications that concern the user, by their state: "0" is open, "2" decided, "" both. */
export async function getDelayedlist(
  verifierstatus: string,
  { page, pagenum }: { page: number; pagenum: number },
): Promise<SpecialApplication[]> {
  const user = { userno: storedText('userno'), ltdno: storedText('ltdno') }
  const body = { billno: '', processid: '', ...user, page, pagenum, isSplitPage: 1, verifierstatus }
  const request = postWorkflow<{ rows?: SpecialApplication[] }>('getDelayedlist', body)
  return (await accepted(request)).data?.rows || []
}

/** All of the company that are open. */
export async function getOpenApplications(): Promise<SpecialApplication[]> {
  const body = { workno: '', ltdno: storedText('ltdno'), verifierstatus: 0 }
  return (await accepted(postWorkflow<SpecialApplication[]>('getDelayedlist', body))).data || []
}

interface Decision extends BillKey {
  delayedid: string
  newtime: string
  /** "1" grants it, "0" doesn't. */
  state: string
  verifyinfo: string
}

export const updateDelayedById = (decision: Decision & { applyinfo: string }) =>
  accepted(
    postWorkflow('updateDelayedById', {
      ltdno: storedText('ltdno'),
      userno: storedText('userno'),
      ...decision,
    }),
  )

/** The same for an approver who decides for the whole company. */
export const dealDelayedData = (
  decision: Decision & { verifiertype: string; advantime?: string },
) =>
  accepted(
    bySuccess(postWorkflow('dealDelayedData', { userno: storedText('userno'), ...decision })),
  )
