import type { BillKey } from '@/api/bills'
import { updateUserWaterList, type HouseholdRecord } from '@/api/households'
import { workflowDictionary } from '@/common/dictionary'
import { text } from '@/common/stored'
import { ask, type Action, type Form } from '@/engines/forms'
import { draftKey, householdCustomer } from './meterForm'

interface Remark {
  checkremark: string
}

/** The name of a code, which stands for itself where the dictionary doesn't know it. */
function spelled(household: HouseholdRecord, caption: '水表厂家' | '水表型号'): string {
  const value = text(household[caption])
  return workflowDictionary.caption(caption).find(({ pam }) => text(pam) === value)?.pav ?? value
}

/** Accepts or rejects the new meter of a household. */
export function acceptance(household: HouseholdRecord, bill: BillKey): Form<Remark> {
  const told = {
    手机号码: text(household.手机号码),
    新表身号: text(household.表身号),
    新表起度: text(household.新表起度),
    水表厂家: spelled(household, '水表厂家'),
    水表型号: spelled(household, '水表型号'),
    水表类型: text(household.水表类型),
  }
  const decide = (button: string, checkresult: 0 | 1): Action<Remark> => ({
    text: button,
    // The question covers the two keys, and whoever hit the wrong one sees it nowhere else.
    before: [ask(`确定验收${button}？`)],
    async run({ checkremark }) {
      const checked = { meterno: text(household.表身号), checkresult, checkremark }
      return text((await updateUserWaterList(bill, checked)).msg)
    },
  })
  return {
    id: `acceptance ${draftKey(household, bill)}`,
    customer: householdCustomer(household),
    values: { checkremark: '' },
    fields: [
      ...Object.entries(told).map(
        ([label, value]) => ({ kind: 'line', label, text: () => value }) as const,
      ),
      { kind: 'longText', name: 'checkremark', label: '备注', placeholder: '请添加备注' },
    ],
    actions: [decide('不合格', 1), decide('合格', 0)],
  }
}
