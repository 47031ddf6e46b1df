import { codeOf, coded, nameOf } from '@/common/coded'
import { spellOut, type Coded } from '@/common/dictionary'
import { isSet, text } from '@/common/stored'
import { identity, isOk, type MisReply } from '@/http/mis'
import type { ReadingColumn, TaskRow } from './row'
import type { ColumnValues } from './rules/saved'
import type { ReadingSession } from './session'

// What a reader puts right at the meter: the server takes it first, then the row on the phone follows. The row
// is the one that was on screen at the tap, since the reader may have walked on before the answer.

/** A field of the customer's record that a reader may change. */
export interface FieldEdit {
  /** The office's name of the field. */
  fieldName: string
  /** Gives the old value and takes the new one. Without it the phone doesn't keep the field. */
  column?: ReadingColumn
  /** The phone keeps its old value. */
  serverOnly?: boolean
  /** The office isn't told the old value. */
  oldUnsaid?: boolean
  /** Why a value can't be right, nothing when it can. */
  refuses?(value: string): string | undefined
  /** Stands for a company number that isn't known. */
  unknownCompany?: '100'
  /** Sent in the place of the company number: whether the blue plate at the house follows the change. */
  plateFollows?: boolean
  done?: string
}

const phoneNumber = (value: string) => (/^1\d{10}$/.test(value) ? undefined : '手机号格式不正确')
const filledIn = (words: string) => (value: string) => (value ? undefined : words)

/** The edits that several screens offer. */
export const edits = {
  clientName: { fieldName: '户名', column: 'clientName' },
  mobileNumber: {
    fieldName: '手机号码',
    column: 'mobileNo',
    refuses: phoneNumber,
    unknownCompany: '100',
  },
  contactPhone: { fieldName: '联系电话', column: 'mobileNo', unknownCompany: '100' },
  smsPhone: { fieldName: '短信号码', column: 'linkPhone' },
  place: {
    fieldName: '水表位置',
    column: 'sbwz',
    refuses: filledIn('位置不能为空，请填写位置信息'),
    unknownCompany: '100',
  },
  address: {
    fieldName: '地址',
    column: 'address',
    refuses: filledIn('地址不能为空，请填写用户地址信息'),
  },
  meterSlot: { fieldName: '表位', column: 'sbwz', serverOnly: true, unknownCompany: '100' },
  point: { fieldName: 'gpspoint', column: 'gpspoint', oldUnsaid: true, unknownCompany: '100' },
  basePrice: { fieldName: '强制基价' },
  wellPosition: { fieldName: '井位', column: 'sbwz', serverOnly: true, unknownCompany: '100' },
} satisfies Record<string, FieldEdit>

/** Changes that the server hasn't answered yet: pressed again meanwhile, a key means the same one. */
const underWay = new Map<string, Promise<boolean>>()

function once(change: unknown, work: () => Promise<boolean>): Promise<boolean> {
  const key = JSON.stringify(change)
  const changing = underWay.get(key) ?? work().finally(() => underWay.delete(key))
  underWay.set(key, changing)
  return changing
}

/** Sends a request and shows its refusal. Gives the reply only when the server agreed. */
async function agreed<T>(
  session: ReadingSession,
  request: Promise<MisReply<T>>,
  accepts: (reply: MisReply<T>) => boolean = ({ code }) => code === 200,
): Promise<MisReply<T> | undefined> {
  const reply = await request.catch((error: Error) => ({ msg: error.message }) as MisReply<T>)
  if (accepts(reply)) return reply
  session.services.screen.toast({ text: text(reply.msg) })
  return undefined
}

/** The customer on screen. Without a customer number nothing may be sent: it would reach another's record. */
const customerOf = ({ state: { item } }: ReadingSession): TaskRow | undefined =>
  item && isSet(item.clientId) ? item : undefined

function senderOf({ unknownCompany, plateFollows }: Omit<FieldEdit, 'column'>) {
  if (plateFollows !== undefined) return { ltdNo: Number(plateFollows) }
  return unknownCompany && !identity().ltdNo ? { ltdNo: unknownCompany } : undefined
}

function send(
  session: ReadingSession,
  row: TaskRow,
  edit: Omit<FieldEdit, 'column'>,
  [oldValue, newValue]: [old: string, now: string],
  columns: ColumnValues,
): Promise<boolean> {
  const { screen, customer } = session.services
  const { fieldName, done = '数据提交成功' } = edit
  const change = { clientId: row.clientId, fieldName, oldValue, newValue }
  return once(change, async () => {
    if (!(await agreed(session, customer.updClientInfo(change, senderOf(edit))))) return false
    screen.toast({ text: done, success: true })
    if (Object.keys(columns).length) await session.store(row, columns)
    return true
  })
}

/** Changes one field of the customer on screen. */
export async function changeField(
  session: ReadingSession,
  edit: FieldEdit,
  value: string,
): Promise<boolean> {
  const row = customerOf(session)
  if (!row) return false
  const refusal =
    edit.refuses?.(value) ?? (session.services.online() ? undefined : '网络异常，请稍后修改')
  if (refusal) {
    session.services.screen.toast({ text: refusal })
    return false
  }
  const { column, serverOnly, oldUnsaid } = edit
  const oldValue = column && !oldUnsaid ? text(row[column]) : ''
  const columns = column && !serverOnly ? { [column]: value } : {}
  return send(session, row, edit, [oldValue, value], columns)
}

/** Changes the state in which the reader found the customer's water. */
export async function setUsertype(session: ReadingSession, choice: Coded): Promise<boolean> {
  const row = customerOf(session)
  if (!row) return false
  const { profile, services, state } = session
  const refusal = profile.stateRule?.(row, choice, state.codes)
  if (refusal) {
    await services.screen.tell(refusal)
    return false
  }
  const { pam, pav } = choice
  const waterState = profile.stateChange === 'name' ? pav : coded(pam, pav)
  const values: [string, string] = [codeOf(row.waterState), pam]
  return send(session, row, { fieldName: '用水状态' }, values, { waterState })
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
  return once(zeroed, async () => {
    if (!(await agreed(session, customer.manualZero(zeroed)))) return false
    screen.toast({ text: '数据提交成功', success: true })
    await session.store(row, { oldTo, newTO: newTo, userState: '05:归零' })
    return true
  })
}

export async function cancelDeFine(session: ReadingSession): Promise<boolean> {
  const { screen, customer } = session.services
  const row = customerOf(session)
  if (!row) return false
  const { clientId, copyId } = row
  if (!(await agreed(session, customer.cancelManualZero({ clientId, copyId })))) return false
  screen.toast({ text: '取消归零成功', success: true })
  await session.store(row, { userState: '01:正常' })
  return true
}

/** Brings the customer's row up to what the server knows now. */
export async function downloadDate(session: ReadingSession): Promise<void> {
  const { services, profile } = session
  const row = customerOf(session)
  if (!row || !profile.refresh) return
  const { columns, state, isSplit } = profile.refresh
  const loading = services.screen.loading('数据更新中...')
  try {
    const request = services.customer.getClientInfos(row.clientId, isSplit && { isSplit })
    const record = (await agreed(session, request, isOk))?.data?.[0]
    if (!record) return
    const values: ColumnValues = {}
    for (const [column, member] of Object.entries(columns)) {
      const value = record[member]
      // What the server doesn't tell stays as it is, but for a balance: an old one would be wrong.
      if (isSet(value) || column === 'balance') values[column as ReadingColumn] = text(value)
    }
    if (values.userState) {
      const spelled = spellOut(values.userState, session.state.codes.cardstatus)
      values.userState = state === 'coded' ? spelled : nameOf(spelled)
    }
    await session.store(row, values)
  } finally {
    loading.close()
  }
  // A meter that was replaced meanwhile is told as if the customer came on screen now.
  await session.toGetItem()
}
