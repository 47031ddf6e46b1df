import { getNextAppuserByStepName, type Handler } from '@/api/bills'
import type { Option } from '@/engines/forms'
import { text } from '@/common/stored'
import { storedText } from '@/platform/storage'
import { workflowEdition } from '../edition'
import { handedOver, handOverLatest, forgetHandedOver, type Assignee } from '../handOver'
import type { OpenBill } from './openBill'

const nameOf = ({ 用户名, 部门名称 }: Handler): string => {
  const department = workflowEdition.namesDepartment && text(部门名称)
  return department ? `${用户名}(${department})` : 用户名
}

export const asOption = (handler: Handler): Option => ({
  text: nameOf(handler),
  value: text(handler.工号),
})

const asAssignee = (handler: Handler): Assignee => ({
  name: nameOf(handler),
  value: JSON.stringify(handler.工号),
})

const fromStorage = (assignees: readonly Assignee[]): Option[] =>
  assignees.map(({ name, value }) => ({
    text: text(name),
    value: text(value).replaceAll('"', ''),
  }))

/** Those whose names hold the text. */
export const peopleNamed = (people: readonly Option[], typed: string): Option[] =>
  people.filter(({ text }) => text.includes(typed))

const handOverPeople = handOverLatest('assignee')

/** Who may take the bill at its next step; its form finds them in storage. */
export async function nextPeople({ query, step }: OpenBill): Promise<Option[]> {
  forgetHandedOver('assignee') // those of the last bill
  const { stepname, stepid } = step
  const at = { flowcode: query.flowcode ?? '', stepname, stepid }
  const people = getNextAppuserByStepName({ userno: storedText('userno'), ...at })
  return fromStorage(await handOverPeople(people.then((found) => found.map(asAssignee))))
}

/** The same for the form, which finds them in storage. */
export const handedPeople = (): Option[] => fromStorage(handedOver('assignee') ?? [])
