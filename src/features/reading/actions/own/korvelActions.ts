import { queryFee } from '@/api/fees'
import { isSet, text } from '@/common/stored'
import { agreedReply, changeField, customerOf } from '../changeCustomer'
import { typedNumber } from '../../rules/typedText'
import { colleagueOf } from '../../row'
import type { ReadingSession } from '../../session'
import type { ReadingActions } from '../readingActions'
import { setAddress } from './setAddress'

/** Looks a customer up by his number, in whatever book he stands. */
function getUserAddss(session: ReadingSession) {
  session.services.screen.fill({
    title: '查询',
    inputs: [{ label: '户号:', placeholder: text(session.state.item?.clientId), numeric: true }],
    async send([clientId]) {
      await session.find(clientId.trim())
      return true
    },
  })
}

function contactMeterNo(session: ReadingSession) {
  session.services.screen.fill({
    title: '修改表身号',
    inputs: [{ label: '新表身号:', placeholder: '输入表身号' }],
    send: ([meterNo]) =>
      changeField(
        session,
        {
          fieldName: '表身号',
          column: 'meterNo',
          old: 'absent',
          refuses: (number) => (number ? undefined : '表身号不能为空'),
          unknownCompany: '100',
        },
        meterNo.trim(),
      ),
  })
}

/** Asks the server what the typed reading will cost, or the one that was saved. */
async function foreFee(session: ReadingSession) {
  const { task } = session
  const row = customerOf(session)
  if (!task || !row) return
  const { screen } = session.services
  const reading = task.entry.locked ? row.thisTO : typedNumber(task.state.thisTO)
  if (!isSet(reading)) return screen.toast({ text: '请输入本期行至！' })
  const { clientId, copyId } = row
  const loading = screen.loading('费用加载中...')
  const asked = agreedReply(session, queryFee({ clientId, copyId, thisTo: String(reading) }))
  const reply = await asked.finally(() => loading.close())
  const fee = text(reply?.data?.[0]?.当期费用总金额)
  if (!fee) return
  if (!colleagueOf(row)) await session.store(row, { sfje: fee })
  task.state.thisWaterFee = fee
}

export const korvelActions = {
  getUserAddss,
  contactMeterNo,
  setAddress,
  foreFee,
} satisfies ReadingActions
