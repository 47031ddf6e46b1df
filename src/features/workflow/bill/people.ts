import { getNextAppuserByStepName, type Handler } from '@/api/bills'
import type { Option } from '@/engines/forms'
import { text } from '@/common/stored'
import { storedText } from '@/platform/storage'
import { workflowEdition } from '../edition'
import { handOverLatest, takeBack } from '../handOver'
import type { OpenBill } from './openBill'

export const asOption = ({ 工号, 用户名, 部门名称 }: Handler): Option => {
  const department = workflowEdition.namesDepartment && text(部门名称)
  return { text: department ? `${用户名}（${department}）` : 用户名, value: text(工号) }
}

/** Those whose names hold the text. */
export const peopleNamed = (people: readonly Option[], typed: string): Option[] =>
  people.filter(({ text }) => text.includes(typed))

const handOverPeople = handOverLatest('assignee')

/** Who may take the bill at its next step; its form finds them in storage. */
export function nextPeople({ query, step }: OpenBill): Promise<Option[]> {
  takeBack('assignee') // those of the last bill
  const { stepname, stepid } = step
  const at = { flowcode: query.flowcode ?? '', stepname, stepid }
  const people = getNextAppuserByStepName({ userno: storedText('userno'), ...at })
  return handOverPeople(people.then((found) => found.map(asOption)))
}
