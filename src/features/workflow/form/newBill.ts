import { getFlowList, getGridInfo, getUserFormByCardno, type StartableFlow } from '@/api/billForms'
import type { NewBillColumn } from '@/api/bills'
import { complain } from '@/common/problemText'
import { isSet, text } from '@/common/stored'
import { code, type Form } from '@/engines/forms'
import type { List } from '@/engines/lists'
import { toast, withLoading } from '@/platform/dialogs'
import { noBill } from '../bill/openBill'
import { firstAnswer, type Answers, type FormColumn } from '../billColumns'
import { flowIcon } from '../lists/flowIcon'
import { membersOf } from '../offline/householdRows'
import { billForm, newBill } from './billForm'

const CUSTOMER = 'cardno'
/** What was found about the customer, by column. No column has such a code. */
const FOUND = '.found'

/** The engine spells the value of such a column in small letters, and may send its options along. */
const asColumn = ({ columnvalue, data, ...column }: NewBillColumn): FormColumn => ({
  ...column,
  columnValue: columnvalue,
  options: data ? Object.entries(data).map(([value, text]) => ({ text, value })) : undefined,
  // Whom it is about and from when on is for the user to say, whatever the engine proposes.
  ...((column.columncode === CUSTOMER || column.columntype === 'date') && { isrd: '0' }),
})

const customerIn = (answers: Answers) => code(answers[CUSTOMER])

export type NewBillQuery = Partial<
  Record<'flowcode' | 'cardno' | 'userno' | 'title' | 'userClientId', string>
>

/** The form of a bill that begins a flow for a customer. */
export async function newBillForm(query: NewBillQuery): Promise<Form<Answers>> {
  const { flowcode, cardno = '', userno, userClientId } = query
  if (!flowcode) throw noBill()
  const columns = (await getGridInfo({ flowcode, cardno, userno })).map(asColumn)

  function remember(answers: Answers, found: readonly FormColumn[]): void {
    const held = found.map(({ columncode }) => [columncode, code(answers[columncode])])
    const about = { ...Object.fromEntries(held), [CUSTOMER]: customerIn(answers) }
    answers[FOUND] = JSON.stringify(about)
  }

  /** Lays what the engine knows of the customer over the answers. */
  async function prefill(answers: Answers, customer: string): Promise<void> {
    const known = await getUserFormByCardno(customer)
    const found = columns.filter(({ columncode }) => isSet(known[columncode]))
    for (const column of found)
      answers[column.columncode] = firstAnswer(
        { ...column, columnValue: text(known[column.columncode]) },
        { isNew: true },
      )
    remember(answers, found)
  }

  /** Another customer must not go out with the name and address of the one before. */
  function forgetFound(answers: Answers): void {
    const found = membersOf(answers[FOUND])
    if (!found[CUSTOMER] || found[CUSTOMER] === customerIn(answers)) return
    const left = columns.filter(
      ({ columncode }) =>
        columncode !== CUSTOMER && found[columncode] === code(answers[columncode]),
    )
    for (const column of left) {
      // What came with the columns may be about the customer, too.
      const open = cardno ? { ...column, columnValue: '' } : column
      answers[column.columncode] = firstAnswer(open, { isNew: true })
    }
    answers[FOUND] = ''
  }

  async function lookUp(answers: Answers): Promise<undefined> {
    const customer = customerIn(answers)
    if (customer) await withLoading('loading...', () => prefill(answers, customer)).catch(tell)
    else toast('请输入户号')
  }

  const bill = {
    billno: '',
    processid: '',
    title: '',
    step: { stepname: flowcode, bustype: '1', data: columns },
  }
  const form = billForm(bill, newBill(flowcode))
  remember(form.values, cardno ? columns.filter(({ columnValue }) => text(columnValue)) : [])
  if (userClientId) await prefill(form.values, userClientId).catch(tell)
  const aid = { icon: 'search', bring: lookUp } as const
  const fields = form.fields.map((field) =>
    'name' in field && field.name === CUSTOMER ? { ...field, aid, changed: forgetFound } : field,
  )
  const id = `new ${flowcode} ${cardno} ${userClientId ?? ''}`
  return { ...form, id, isNew: !cardno && !userClientId, fields }
}

const tell = (error: unknown) => complain(error)

/** The flows that the user may start, for a customer if one is given. */
export const startableFlows = ({
  userno,
  userClientId,
}: Pick<NewBillQuery, 'userno' | 'userClientId'>): List<StartableFlow> => ({
  loads: 'opened',
  load: async () => ({ rows: await getFlowList() }),
  card: ({ flowname }) => ({ icon: flowIcon(flowname), name: flowname, lines: [] }),
  opens: ({ flowcode, flowname }) => ({
    page: '/pages/data/handleForm',
    query: { flowcode, cardno: userno ?? '', title: flowname, userClientId },
  }),
})
