/*
 * Turns menu actions into forms whose typed values go to the server through `changeField` or
 * `guiDeFine`. `changes` returns an action that settles the utility's edit when the form opens and
 * passes it on with the answer; the table of forms supplies only title, field and input. Checking
 * the values and telling the reader is left to those two functions.
 */
import { text } from '@/common/stored'
import { changeField, editOf, guiDeFine } from './changeCustomer'
import type { EditName } from '../parts/customerEdits'
import type { Input } from '../phone/readingForm'
import type { ReadingSession } from '../session'
import type { ReadingActions } from './readingActions'

const changes =
  (title: string, name: EditName, input: Input, startsWithOld = false) =>
  (session: ReadingSession) => {
    const edit = editOf(session, name)
    const old = edit.column && session.state.item?.[edit.column]
    session.services.screen.fill({
      title,
      inputs: [{ ...input, value: startsWithOld ? text(old) : '' }],
      // Trimmed before the edit's own check, so a stray space around a number neither fails it nor
      // reaches the server.
      send: ([value]) => changeField(session, edit, value.trim()),
    })
  }

const number = { label: '新号码:', numeric: true }
const place = { label: '修改水表位置:', placeholder: '输入位置信息', long: true }
const reading = { numeric: true, digits: true, maxLength: 11 }

/** What a reader puts right by typing, under the name of the menu's action. */
export const forms = {
  openPhone: changes('修改手机号码', 'mobileNumber', { ...number, placeholder: '输入手机号' }),
  contactPhone: changes('修改联系电话', 'contactPhone', { ...number, placeholder: '输入联系电话' }),
  openPlace: changes('水表位置', 'place', place),
  contactLocation: changes('修改水表位置', 'place', place),
  openMeterPlace: changes('修改水表位置', 'place', { ...place, label: '水表位置:' }),
  openAddress: changes(
    '修改用户地址',
    'address',
    { label: '用户地址:', placeholder: '输入位置信息', long: true },
    true,
  ),
  waterMeter: changes('修改表位', 'meterSlot', {
    label: '新表位:',
    placeholder: '输入新表位号',
    maxLength: 11,
  }),
  wells: changes('修改井位', 'wellPosition', {
    label: '新井位:',
    placeholder: '输入新井位号',
    maxLength: 11,
  }),
  toZeroPage: (session: ReadingSession) =>
    session.services.screen.fill({
      title: '手工归零',
      inputs: [
        { ...reading, label: '旧表行至:', placeholder: '输入旧表行至' },
        { ...reading, label: '新表行至:', placeholder: '输入新表行至' },
      ],
      // The old reading comes first, as in the inputs. An empty one is refused by `guiDeFine`,
      // while '0' is a non-empty string and passes, so a new meter may start at zero.
      send: ([oldTo, newTo]) => guiDeFine(session, { oldTo, newTo }),
    }),
} satisfies ReadingActions
