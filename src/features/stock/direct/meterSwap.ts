import { getAccount } from '@/api/customers'
import { displaceMeterNo, type MeterSwap } from '@/api/meterStock'
import { agreed } from '@/common/agreed'
import { text } from '@/common/stored'
import { NOTHING_FOUND } from '@/engines/lists'
import { accepted } from '@/http/mis'
import { ask, stay, type Check, type Field, type Form } from '@/engines/forms'
import { toast } from '@/platform/dialogs'

async function lookUp(answers: MeterSwap, at: 1 | 2): Promise<undefined> {
  const clientId = answers[`clientId${at}`]
  if (!clientId) {
    toast(MISSING)
    return
  }
  const reply = await agreed(getAccount(clientId), 'loading...')
  // The account may have been typed anew meanwhile.
  if (!reply || answers[`clientId${at}`] !== clientId) return
  const [customer] = reply.data ?? []
  if (customer) answers[`meterNo${at}`] = text(customer.meterNo)
  else toast(NOTHING_FOUND)
}

const customer = (at: 1 | 2): Field<MeterSwap>[] => [
  {
    kind: 'text',
    name: `clientId${at}`,
    label: `户号${at}：`,
    // The meter was that of the customer who stood here before.
    changed: (answers) => void (answers[`meterNo${at}`] = ''),
    opensCard: true,
    aid: { icon: 'search', bring: (answers) => lookUp(answers, at) },
  },
  { kind: 'line', label: `表身号${at}：`, text: (answers) => answers[`meterNo${at}`] },
]

const MISSING = '请先填写数据!'

/** The account first, then its meter, which is looked up at the account's field. */
const complete = (at: 1 | 2): Check<MeterSwap>[] => [
  { at: `clientId${at}`, text: MISSING },
  { at: `clientId${at}`, text: MISSING, wrong: (answers) => !answers[`meterNo${at}`] },
]

/** For two customers whose meters were mixed up in the books. */
export const meterSwap = (): Form<MeterSwap> => ({
  id: 'meter swap',
  values: { clientId1: '', meterNo1: '', clientId2: '', meterNo2: '' },
  fields: [...customer(1), ...customer(2)],
  actions: [
    {
      text: '表身号互换',
      before: [...complete(1), ...complete(2), ask('确定水表身号进行互换吗?')],
      run: async (answers) => text((await accepted(displaceMeterNo(answers))).msg),
      after: stay,
    },
  ],
})
