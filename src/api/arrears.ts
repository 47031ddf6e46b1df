import { forEdition } from '@/config/forEdition'
import { identity, postMis } from '@/http/mis'

const { path } = forEdition(
  { path: 'fee/getReminderFeeData' },
  { drossard: { path: 'fee/getReminderFeeDataNew' } },
)

/** The customers in arrears whom the user is to visit, as the JSON text of a list. */
export function getReminderFeeData() {
  const { appId, userNo, ltdNo } = identity()
  return postMis<string>(path, { appId, userNo, ltdNo })
}
