import type { DictionaryEntry } from '@/common/dictionary'
import { text, type StoredValue } from '@/common/stored'
import { URL_BASE, WORKFLOW_BASE } from '@/http/httpUtil'
import { businessBase } from '@/http/serverAddress'
import { RequestFailed } from '@/http/failure'
import { accepted, identity, postWorkflow } from '@/http/mis'
import { uploadFiles } from '@/http/upload'
import { storedText } from '@/platform/storage'
import { columnsFrom, type NewBillColumn } from './bills'

/** A flow that the user may start. */
export interface StartableFlow {
  flowcode: string
  flowname: string
}

export interface NamedCode {
  text: string
  value: string
}

/** Some answers have their list one level deeper. */
export interface Wrapped<List> {
  data?: List
}

/** What may be chosen. */
export interface ColumnChoice {
  code: unknown
  info: unknown
}

const named = (entries: readonly ColumnChoice[] | '' | undefined): NamedCode[] =>
  (entries || []).map(({ code, info }) => ({ text: text(info), value: text(code) }))

const user = () => ({ userno: storedText('userno'), ltdno: storedText('ltdno') })

export async function getFlowList(): Promise<StartableFlow[]> {
  return (await accepted(postWorkflow<StartableFlow[]>('getFlowList', user()))).data || []
}

/** What a new bill of a flow asks for. */
export async function getGridInfo(flow: {
  flowcode: string
  cardno: string
  userno?: string
}): Promise<NewBillColumn[]> {
  const { flowcode, cardno, userno = storedText('userno') } = flow
  const body = { userno, flowcode, cardno, ltdno: storedText('ltdno'), source: '1' }
  const request = postWorkflow<Wrapped<unknown>>('getGridInfo', body)
  return columnsFrom((await accepted(request)).data?.data)
}

/** What the engine knows of a customer, by the codes of the columns. */
export async function getUserFormByCardno(cardno: string): Promise<Record<string, unknown>> {
  const body = { cardno, ltdno: storedText('ltdno') }
  return (
    (await accepted(postWorkflow<Record<string, unknown>>('getUserFormByCardno', body))).data ?? {}
  )
}

/** Starts a bill. */
export const submit = (bill: object) =>
  accepted(postWorkflow('submit', { data: JSON.stringify(bill) }))

/** A customer for whom the user has applied for something. */
export type Application = Partial<Record<'户号' | '主体名称' | '地址' | '表身号', StoredValue>>

export const getApplyList = (flowcode: string) =>
  postWorkflow<Application[]>('getApplyList', { userno: storedText('userno'), flowcode })

/** Options that only the engine knows. */
export async function getDynamicdDictionary(wbname: string): Promise<NamedCode[]> {
  const request = postWorkflow<Wrapped<ColumnChoice[]>>('getDynamicdDictionary', {
    wbname,
    ...user(),
  })
  return named((await accepted(request)).data?.data)
}

/** Entries of several kinds at once, as one utility's engine lists them. */
export async function getOqDynamicdDictionary(
  kinds: readonly string[],
): Promise<DictionaryEntry[]> {
  const body = { userno: storedText('userno'), wbname: kinds.join() }
  return (await postWorkflow<DictionaryEntry[]>('getOqDynamicdDictionary', body)).data || []
}

/** Options that hang on what is chosen in another column. */
export async function getCascadeDataForNew(list: {
  type: string
  parentValue: string
  bColumn: string
}): Promise<NamedCode[]> {
  const request = postWorkflow<ColumnChoice[]>('getCascadeDataForNew', {
    data: JSON.stringify(list),
  })
  return named((await accepted(request)).data)
}

/** The id by which the engine knows a file. */
export interface FileId {
  fileid: string
}

/** Gives a file to the engine, which answers with the id by which it knows the file. */
export async function uploadBillFile(
  file: Blob,
  name: string,
  base = businessBase(),
  /** Stands for a company or user number that is not known. */
  unknown = '',
): Promise<FileId> {
  const { appId, ltdNo, userNo } = identity()
  const url = `${base}${WORKFLOW_BASE}upload`
  const part = { name: 'files', file, filename: name.split('/').at(-1)! }
  const fields = { appId, ltdNo: ltdNo || unknown, userNo: userNo || unknown, filename: name }
  const reply = await uploadFiles<FileId[]>(url, [part], fields)
  const [stored] = reply.statusCode === 200 && Array.isArray(reply.data) ? reply.data : []
  if (!stored?.fileid) throw new RequestFailed(reply)
  return stored
}

/** Where the engine gives a stored file, fit for an image or a window of its own. */
export function fileAddress({ fileid, filename }: { fileid: string; filename?: string }): string {
  const query = new URLSearchParams({ ltdno: storedText('ltdno'), fileid })
  if (filename) query.set('fullfilename', filename)
  return `${URL_BASE}${WORKFLOW_BASE}down?${query}`
}
