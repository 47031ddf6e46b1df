/*
 * Opens a form for a replaced meter and submits its number and make for the customer who was on
 * screen when the form opened. Once the server agrees, `submitChange` updates the row on the
 * phone, with number and caliber only.
 */
import { updateMeterNumber } from '@/api/customers'
import { dictionary, spellName } from '@/common/dictionary'
import { text } from '@/common/stored'
import { customerOf, submitChange } from './changeCustomer'
import type { ReadingSession } from '../session'

/**
 * The order here is also the order in which `send` takes the picked values apart.
 */
const pickers = [
  { label: '水表口径', kind: 'caliber' },
  { label: '水表厂家', kind: 'factory' },
  { label: '水表类型', kind: 'metertype' },
  { label: '水表型号', kind: 'model' },
] as const

/** Tells the office that another meter hangs at the customer's, with its number and make. */
export function bodynumber(session: ReadingSession): void {
  const row = customerOf(session)
  if (!row) return
  const { screen } = session.services
  const [calibers, ...others] = pickers.map(({ kind }) => dictionary.kind(kind))
  screen.fill({
    title: '表身号',
    inputs: [
      { label: '旧表身号:', value: text(row.meterNo), fixed: true },
      { label: '新表身号:', placeholder: '请输入' },
      ...[calibers, ...others].map((entries, index) => ({
        label: pickers[index].label,
        entries: () => entries,
      })),
    ],
    async send([oldMeterNo, typed, caliber, factory, metertype, model]) {
      const meterNo = typed.trim()
      if (!meterNo || !caliber) {
        screen.toast({ text: meterNo ? '口径不能为空' : '表身号不能为空' })
        return false
      }
      const meter = { meterNo, oldMeterNo, caliber, factory, metertype, model }
      // The request carries the caliber as picked, the row what `spellName` makes of it from the
      // same list.
      const columns = { meterNo, cliber: spellName(caliber, calibers) }
      return submitChange(session, row, updateMeterNumber, meter, { columns })
    },
  })
}
