import { getAddressNormList, getDataDictionary } from '@/api/dictionary'
import { getCbjSysParams, type FeeParameter } from '@/api/fees'
import * as workflow from '@/api/workflow'
import { DOWNLOADED } from '@/common/agreed'
import { dictionary, type DictionaryEntry } from '@/common/dictionary'
import { allKinds } from '@/common/dictionary/dictionaryKinds'
import { together } from '@/common/sqllite_utils/sqlutil'
import type { TableName } from '@/common/sqllite_utils/schema'
import { listFrom, text } from '@/common/stored'
import { RequestFailed } from '@/http/failure'
import { isOk, type MisReply } from '@/http/mis'
import { storage, storedText } from '@/platform/storage'
import { useUser } from '@/store/user'

/** One thing to fetch. */
export interface DictionaryStep {
  name: string
  /** Says how it went; rejects when what the phone had stays. */
  run(): Promise<string>
}

/** The list that a reply brought. Without one the step fails, with `refusal` or the server's reason. */
function listOf<T>({ data, msg }: MisReply<T[]>, refusal = msg): T[] {
  if (Array.isArray(data)) return data
  throw new RequestFailed({ data: { msg: refusal } })
}

function accepted<T>(reply: MisReply<T[]>, refusal?: string): T[] {
  return listOf(isOk(reply) ? reply : { msg: reply.msg }, refusal)
}

const replaceAll = (table: TableName, columns: string, rows: readonly object[]) =>
  together([{ sql: `delete from "${table}"` }, { insert: table, columns, rows }])

async function keepDictionary(entries: readonly DictionaryEntry[]): Promise<void> {
  storage.set('misDictionary', JSON.stringify(entries))
  await replaceAll('tb_datatype', 'pam,pan,pav,xm', entries)
}

/** Brings some kinds anew. All others stay as the phone has them, also those for which the server sends nothing. */
export async function renewKinds(
  kinds: readonly string[],
  options?: { department: boolean },
  refusal?: string,
): Promise<void> {
  const entries = accepted(await getDataDictionary(kinds.join(), options), refusal)
  const renewed = new Set(entries.map(({ pan }) => pan))
  await keepDictionary([...dictionary.all().filter(({ pan }) => !renewed.has(pan)), ...entries])
}

/** The business server's whole dictionary, in the place of the one before. */
export const businessDictionary: DictionaryStep = {
  name: '数据字典',
  async run() {
    const entries = accepted(await getDataDictionary(allKinds.join()), '数据字典下载失败')
    // Without it no reading could be saved.
    if (!entries.length) throw new RequestFailed({ data: { msg: '数据字典下载为空' } })
    await keepDictionary(entries)
    return '数据字典下载成功'
  },
}

/** The kinds that single pages work with. */
export const someKinds = (kinds: readonly string[]): DictionaryStep => ({
  name: '数据字典',
  async run() {
    await renewKinds(kinds, { department: false }, '数据字典下载失败')
    return '数据字典下载成功'
  },
})

/** Prices, shares and quotas for the fee estimate. */
export const feeParameters: DictionaryStep = {
  name: '水费算法',
  async run() {
    const reply = await getCbjSysParams()
    const sent = { ...reply, data: listFrom<FeeParameter>(reply.data) }
    const parameters = accepted(sent, '水费信息下载失败')
    if (!parameters.length) return '水费信息下载为空'
    await replaceAll('tb_task_ysxx', 'rwid,pam,pan,pav,xm', parameters)
    return '水费信息下载完成'
  },
}

export const workflowEntries: DictionaryStep = {
  name: '流程字典',
  async run() {
    const ltdno = useUser().ltdno || storedText('ltdno')
    const entries = accepted(await workflow.getDataDictionary(ltdno))
    storage.set('dictionary', JSON.stringify(entries))
    return DOWNLOADED
  },
}

/** Where the names of a flow's steps are kept, by the kind of step. */
const nodeKeys = { checkNode: '1', wordNode: '2', orderNode: '3' }

/** Tells whose flows the phone has. */
export const FLOWS_OF = 'flowsOf'
export const flowKeys = [
  'formcodeType',
  'formcodeDate',
  'copyflowcode',
  FLOWS_OF,
  ...Object.keys(nodeKeys),
]

function storeFlows(
  userno: string,
  flows: readonly Partial<workflow.Flow>[],
  codes: readonly unknown[],
): void {
  storage.set('formcodeType', codes.map(text).join())
  storage.set('formcodeDate', flows)
  storage.set(FLOWS_OF, userno)
}

function storeSteps(flows: readonly Partial<workflow.Flow>[]): void {
  const steps = flows.flatMap(({ stepname }) => (Array.isArray(stepname) ? stepname : []))
  for (const [key, nodetype] of Object.entries(nodeKeys)) {
    const names = steps.filter((step) => text(step.nodetype) === nodetype)
    storage.set(key, names.map(({ stepname }) => stepname).join())
  }
}

/** The user's flows, with those that the reading screens may start. */
export const flowSteps: DictionaryStep = {
  name: '流程节点',
  async run() {
    const userno = storedText('userno')
    const flows = listOf(await workflow.getFlowStepList())
    const startable = flows.filter(({ ismeterreading }) => text(ismeterreading) === '1')
    storage.set(
      'copyflowcode',
      startable.map(({ formcode, flowname }) => ({ flowcode: formcode, text: flowname })),
    )
    const codes = flows.map(({ formcode }) => formcode)
    storeFlows(userno, flows, codes)
    storeSteps(flows)
    return DOWNLOADED
  },
}

/** The same from the older request, which doesn't tell where a flow may start. */
export const flowCodes = (withSteps: boolean): DictionaryStep => ({
  name: '流程节点',
  async run() {
    const userno = storedText('userno')
    const flows = listOf(await workflow.getFlowcode())
    const codes = flows.map((flow) => flow[0])
    storeFlows(userno, flows, codes)
    if (withSteps) storeSteps(flows)
    return DOWNLOADED
  },
})

export const standardAddresses: DictionaryStep = {
  name: '标准地址',
  async run() {
    storage.set('addressStandData', accepted(await getAddressNormList()))
    return DOWNLOADED
  },
}
