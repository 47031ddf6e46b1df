import { chooseFrom } from '@/common/chooseFrom'
import { forEdition } from '@/config/forEdition'
import { changeField, editOf } from '../changeCustomer'
import type { ReadingSession } from '../../session'
import { openLocation } from '../links'
import type { ReadingActions } from '../readingActions'

async function openMeterPlace(session: ReadingSession) {
  const place = await chooseFrom(['屋内', '屋外', '其他'], (name) => name, '修改水表位置')
  if (place) await changeField(session, editOf(session, 'place'), place)
}

export const drossardActions: ReadingActions = {
  openLocation: (session) => openLocation(session, { evenEmptied: false }),
  /** One utility says in a few fixed words where a meter is. */
  ...forEdition<ReadingActions>({}, { tarvish: { openMeterPlace } }),
}
