import { text } from '@/common/stored'
import { changeField, edits, guiDeFine, type FieldEdit } from '../../customer'
import type { ReadingSession } from '../../session'
import type { Form } from './EntryForm.vue'

type Input = Form['inputs'][number]
type MakeForm = (session: ReadingSession) => Form

const changes =
  (title: string, edit: FieldEdit, input: Input, startsWithOld = false): MakeForm =>
  (session) => {
    const old = edit.column && session.state.item?.[edit.column]
    return {
      title,
      inputs: [{ ...input, value: startsWithOld ? text(old) : '' }],
      send: ([value]) => changeField(session, edit, value.trim()),
    }
  }

const number = { label: '新号码:', numeric: true, maxLength: 11 }
const place = { label: '修改水表位置:', placeholder: '输入位置信息', long: true }
const reading = { numeric: true, maxLength: 11 }

/** What a reader puts right by typing, under the name of the menu's action. */
export const forms = {
  openPhone: changes('修改手机号码', edits.mobileNumber, { ...number, placeholder: '输入手机号' }),
  contactPhone: changes('修改联系电话', edits.contactPhone, {
    ...number,
    placeholder: '输入联系电话',
  }),
  openPlace: changes('水表位置', edits.place, place),
  contactLocation: changes('修改水表位置', edits.place, place),
  openAddress: changes(
    '修改用户地址',
    edits.address,
    { label: '用户地址:', placeholder: '输入位置信息', long: true },
    true,
  ),
  waterMeter: changes('修改表位', edits.meterSlot, {
    label: '新表位:',
    placeholder: '输入新表位号',
    maxLength: 11,
  }),
  wells: changes('修改井位', edits.wellPosition, {
    label: '新井位:',
    placeholder: '输入新井位号',
    maxLength: 11,
  }),
  toZeroPage: (session) => ({
    title: '手工归零',
    inputs: [
      { ...reading, label: '旧表行至:', placeholder: '输入旧表行至' },
      { ...reading, label: '新表行至:', placeholder: '输入新表行至' },
    ],
    send: ([oldTo, newTo]) => guiDeFine(session, { oldTo, newTo }),
  }),
} satisfies Record<string, MakeForm>
