import { chooseFrom } from '@/common/chooseFrom'
import { dictionary } from '@/common/dictionary'
import { NO_METER_PLACE } from '@/common/position'
import { flag, text } from '@/common/stored'
import { alert } from '@/platform/dialogs'
import { changeField, customerOf, downloadDate, submitChange } from '../changeCustomer'
import type { ReadingSession } from '../../session'
import { tellIfColleagues } from '../../session/colleagues'
import { savedFee } from '../savedFee'
import { showPlace } from '../links'
import { meterPlaceOf } from '../mapApps'
import { markPlace } from '../markPlace'
import { bodynumber } from '../newMeter'
import type { ReadingActions } from '../readingActions'

/** Shows the meter's own place; the one of its last reading may have been taken anywhere. */
async function openLocation(session: ReadingSession) {
  const { item } = session.state
  const place = item && meterPlaceOf(item)
  if (!place) return session.services.screen.toast({ text: NO_METER_PLACE })
  await showPlace(session, place)
}

/** Shows where the meter is, or lets the reader mark it as long as nobody knows. */
const showMap = (session: ReadingSession) =>
  text(session.state.item?.basicgpspoint)
    ? openLocation(session)
    : markPlace(session, { isNew: true })

/** Takes the known place of a meter away. */
async function unbundling(session: ReadingSession) {
  const row = customerOf(session)
  if (!row || tellIfColleagues(session, row)) return
  const { updClientInfo } = session.services.customer
  const none = { fieldName: 'gpspoint', oldValue: '', newValue: '', basicgpspoint: '' } as const
  const columns = { gpspoint: '', basicgpspoint: '' }
  const change = { clientId: row.clientId, ...none }
  await submitChange(session, row, updClientInfo, change, { columns, done: '解绑成功' })
}

async function showPops(session: ReadingSession) {
  const chosen = await chooseFrom(dictionary.kind('sbxz'), ({ pav }) => pav, '水表性质')
  if (chosen) await changeField(session, { fieldName: '水表性质' }, chosen.pam)
}

async function showCost(session: ReadingSession) {
  const { fee } = (await savedFee(session)) ?? {}
  if (!fee) return
  const content = `本期水量：${text(fee.thisTo)}\n累计余额：${text(fee.totalBalance)}`
  await alert({ title: '费用信息', content, confirmText: '关闭' })
}

/** Once the server has a reading, the balance that it sends is already without the fee: nothing more is taken off. */
async function refresh(session: ReadingSession) {
  const came = await downloadDate(session)
  const { task } = session
  if (came && task && flag(task.state.item.isupload)) task.state.thisWaterFee = '0'
}

/** The photo belongs to the reading, whatever was read on it. */
async function upimagethistobtn(session: ReadingSession) {
  await session.camera.scanMeter()
  await session.refrehDate()
}

export const pirroweActions = {
  openLocation,
  showMap,
  unbundling,
  showPops,
  showCost,
  bodynumber,
  downloadDate: refresh,
  upimagethistobtn,
} satisfies ReadingActions
