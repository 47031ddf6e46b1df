import { SUBMITTED } from '@/common/agreed'
import { atMost } from '@/common/atMost'
import { codeOf, coded } from '@/common/coded'
import { findEntry, spellOut, type Coded } from '@/common/dictionary'
import { isSet, text } from '@/common/stored'
import { isWordless } from '@/http/failure'
import { identity, isOk, type MisReply } from '@/http/mis'
import { edits, type EditName, type FieldEdit } from '../parts/customerEdits'
import { isSent, type ReadingColumn, type TaskRow } from '../row'
import { emptied, type ColumnValues } from '../rules/savedColumns'
import { begunAnew } from '../rules/usage'
import type { ReadingSession } from '../session'
import { tellIfColleagues } from '../session/colleagues'

// What a reader puts right at the meter: the server takes it first, then the row on the phone follows. The row
// is the one that was on screen at the tap, since the reader may have walked on before the answer.

/** Changes that the server hasn't answered yet. If the key is pressed again meanwhile, the change isn't sent twice. */
const underWay = new Map<string, Promise<boolean>>()

/** The customer on screen. Without a customer number nothing may be sent: it would reach another's record. */
export const customerOf = ({ state: { item } }: ReadingSession): TaskRow | undefined =>
  item && isSet(item.clientId) ? item : undefined

/** Sends a request and shows its refusal. Gives the reply only when the server agreed. */
export async function agreedReply<T>(
  session: ReadingSession,
  request: Promise<MisReply<T>>,
  accepts: (reply: MisReply<T>) => boolean = ({ code }) => code === 200,
): Promise<MisReply<T> | undefined> {
  const reply = await request.catch((error: Error) => ({ msg: error.message }) as MisReply<T>)
  if (accepts(reply)) return reply
  session.services.screen.toast({ text: text(reply.msg) })
  return undefined
}

const NO_NETWORK = '网络异常，请稍后修改'
/** In a cellar a request may hang for a minute. */
const LONGEST_HOLD = 10_000

/** Sends a change of this customer once, however often it is confirmed. The row follows when the server agrees. */
export function submitChange<Body>(
  session: ReadingSession,
  row: TaskRow,
  request: (body: Body) => Promise<MisReply>,
  body: Body,
  { columns = {}, done = SUBMITTED }: { columns?: ColumnValues; done?: string } = {},
): Promise<boolean> {
  const change = JSON.stringify(body)
  const send = async () => {
    const reply = request(body).catch((error) => {
      throw isWordless(error) ? new Error(NO_NETWORK) : error
    })
    if (!(await agreedReply(session, reply))) return false
    session.services.screen.toast({ text: done, success: true })
    if (Object.keys(columns).length) await session.store(row, columns)
    return true
  }
  const sent = underWay.get(change) ?? send().finally(() => underWay.delete(change))
  underWay.set(change, sent)
  return sent
}

function senderOf({ unknownCompany, plateFollows }: FieldEdit) {
  if (plateFollows !== undefined) return { ltdNo: Number(plateFollows) }
  return unknownCompany && !identity().ltdNo ? { ltdNo: unknownCompany } : undefined
}

/** The edit as this screen's utility has it. */
export const editOf = ({ profile }: ReadingSession, name: EditName): FieldEdit =>
  profile.edits?.[name] ?? edits[name]

/** Changes one field of the customer on screen. */
export async function changeField(
  session: ReadingSession,
  edit: FieldEdit,
  value: string,
): Promise<boolean> {
  const row = customerOf(session)
  if (!row) return false
  const refusal = edit.refuses?.(value) ?? (session.services.online() ? undefined : NO_NETWORK)
  if (refusal) {
    session.services.screen.toast({ text: refusal })
    return false
  }
  const { column, old, done } = edit
  const oldValue = column && !old ? text(row[column]) : ''
  const newValue = edit.says?.(value) ?? value
  const change = { clientId: row.clientId, fieldName: edit.fieldName, newValue }
  return submitChange(
    session,
    row,
    (body) => session.services.customer.updClientInfo(body, senderOf(edit)),
    old === 'absent' ? change : { ...change, oldValue },
    { columns: columnsOf(edit, value), done },
  )
}

function columnsOf({ column, serverOnly, stores }: FieldEdit, value: string): ColumnValues {
  if (stores) return stores(value)
  return column && !serverOnly ? { [column]: value } : {}
}

/** Changes the state in which the reader found the customer's water. */
export async function setUsertype(session: ReadingSession, choice: Coded): Promise<boolean> {
  const row = customerOf(session)
  // The state goes out with the reading, and a colleague's reading isn't the user's to change.
  if (!row || tellIfColleagues(session, row)) return false
  const { profile, services, state } = session
  const refusal = profile.stateRule?.(row, choice, state.codes)
  if (refusal) {
    await services.screen.tell(refusal)
    return false
  }
  const { pam, pav } = choice
  const waterState = profile.stateChange === 'name' ? pav : coded(pam, pav)
  const change = {
    clientId: row.clientId,
    fieldName: '用水状态',
    oldValue: codeOf(row.waterState),
    newValue: pam,
  }
  // The reader waits for the answer: by the state a save may demand a photo, and reckon the usage in another way.
  const loading = services.screen.loading('数据上传中...')
  const sent = submitChange(session, row, services.customer.updClientInfo, change, {
    columns: { waterState },
  })
  await atMost(LONGEST_HOLD, sent).finally(() => loading.close())
  return sent
}

/** Tells the server that the meter was set to zero: the old one's last reading and the new one's first. */
export async function guiDeFine(
  session: ReadingSession,
  readings: { oldTo: string; newTo: string },
): Promise<boolean> {
  const { screen, customer } = session.services
  const row = customerOf(session)
  if (!row) return false
  const { oldTo, newTo } = readings
  if (!oldTo || !newTo) {
    screen.toast({ text: oldTo ? '请输入新表行至' : '请输入旧表行至' })
    return false
  }
  const { clientId, copyId } = row
  const zeroed = { clientId, copyId, oldTo, newTo }
  const columns = { ...begunAnew({ oldTo, newTO: newTo }), userState: '05:归零' }
  return submitChange(session, row, customer.manualZero, zeroed, { columns })
}

export async function cancelDeFine(session: ReadingSession): Promise<boolean> {
  const row = customerOf(session)
  if (!row) return false
  const { clientId, copyId } = row
  const { cancelManualZero } = session.services.customer
  const columns = { userState: '01:正常', ...session.profile.zeroTakenBack }
  const done = '取消归零成功'
  return submitChange(session, row, cancelManualZero, { clientId, copyId }, { columns, done })
}

/** Brings the customer's row up to what the server knows now. False when it told nothing. */
export async function downloadDate(session: ReadingSession): Promise<boolean> {
  const { services, profile } = session
  const row = customerOf(session)
  if (!row || !profile.refresh) return false
  const { columns, state, isSplit, takesBackLost } = profile.refresh
  const loading = services.screen.loading('数据更新中...')
  try {
    const request = services.customer.getClientInfos(row.clientId, isSplit && { isSplit })
    const record = (await agreedReply(session, request, isOk))?.data?.[0]
    if (!record) return false
    const values: ColumnValues = {}
    for (const [column, member] of Object.entries(columns)) {
      const value = record[member]
      // What the server doesn't tell stays as it is, but for a balance: an old one would be wrong.
      if (isSet(value) || column === 'balance') values[column as ReadingColumn] = text(value)
    }
    if (values.oldTo) Object.assign(values, begunAnew(values))
    if (values.userState) {
      const { cardstatus } = session.state.codes
      // Where only names are stored, a code that the dictionary lacks leaves none: the former state would be wrong.
      values.userState =
        state === 'coded'
          ? spellOut(values.userState, cardstatus)
          : text(findEntry(values.userState, cardstatus)?.pav)
    }
    // The phone holds a reading as sent that the server hasn't got.
    const isLost = takesBackLost && isSent(row) && Number(record.isupload) !== 1
    if (isLost) Object.assign(values, emptied(profile.cancel), { isupload: 0 })
    if (Object.keys(values).length) await session.store(row, values)
  } finally {
    loading.close()
  }
  // The meter may have been replaced: the reader is told and asked for a photo as if he had just come to this customer.
  session.camera.forgetPhoto()
  await session.toGetItem()
  return true
}
