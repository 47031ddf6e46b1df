import { getComJsonData, type inBound, type Staging } from '@/api/warehouse'
import { text } from '@/common/stored'
import type { Check, Option } from '@/engines/forms'
import { decide } from '@/platform/dialogs'
import { RequestFailed } from '@/http/failure'
import { markRefused, type MeterLot } from '../meters/useMeters'

/** What both directions fill in. */
export interface Booking extends MeterLot {
  /** Until the user chooses, the first of all uses holds. */
  meterUsage?: Option[]
  remark: string
}

/** A list of the warehouse, by the warehouse's own name for it. */
export async function options(wbName: string): Promise<Option[]> {
  const list = await getComJsonData(wbName)
  return list.map(({ info, code }) => ({ text: text(info), value: text(code) }))
}

/** What must be chosen from lists of the warehouse, by member. A complaint calls it by its `name`, else by its label. */
export type Lists<Name extends string = string> = Record<
  Name,
  readonly [label: string, list: string, name?: string]
>

const namesIn = <Name extends string>(lists: Lists<Name>) => Object.keys(lists) as Name[]

export const listFields = <Name extends string>(lists: Lists<Name>) =>
  namesIn(lists).map((name) => {
    const [label, wbName] = lists[name]
    return { kind: 'choice', name, label, options: () => options(wbName) } as const
  })

export const listChecks = <Name extends string>(lists: Lists<Name>) =>
  namesIn(lists).map((at) => {
    const [label, , name = label] = lists[at]
    return { at, text: `请选择${name}` }
  })

export const meterChecks: Check<MeterLot>[] = [
  {
    at: 'typed',
    text: '输入的表身号还未新建，请新建或清空',
    wrong: ({ typed }) => typed !== '',
  },
  { at: 'meters', text: '请添加水表' },
  {
    at: 'unanswered',
    text: '还有表身号待核对，请稍后或删除',
    wrong: ({ unanswered }) => unanswered.length > 0,
  },
]

/** A choice as the warehouse keeps it: its code in a member, its name in the one that ends in "Text". */
export function chosenIn(record: object, member: string): Option | undefined {
  const members = record as Record<string, unknown>
  const value = text(members[member])
  return value ? { text: text(members[`${member}Text`]), value } : undefined
}

/** The answers of a staging that both directions have, with those from `lists`. */
export function restored<Name extends string>(
  staging: Staging,
  lists: Lists<Name>,
  uses: readonly Option[],
) {
  const chosen = namesIn(lists).map((member) => [member, chosenIn(staging, member)])
  const codes = text(staging.meterUsage).split(',')
  return {
    ...(Object.fromEntries(chosen) as Record<Name, Option | undefined>),
    meterUsage: uses.filter(({ value }) => codes.includes(value)),
    remark: text(staging.remark),
    meters: staging.meterInfoList ?? [],
  }
}

/** Stages the listed meters; those that a refusal names are marked. */
export async function stageLot(lot: MeterLot, stage: () => Promise<unknown>): Promise<string> {
  lot.refused = []
  try {
    await stage()
  } catch (error) {
    if (error instanceof RequestFailed) markRefused(lot, error.message)
    throw error
  }
  return '保存成功'
}

/** What the user has staged in a direction. Without meters there is nothing to go on with. */
export async function stagedIn({ staged }: Pick<typeof inBound, 'staged'>) {
  const staging = await staged()
  return staging && staging.meterInfoList?.length ? staging : undefined
}

/** A staging that the user wants to go on with. What he says no to is dropped for good. */
export async function wanted(
  staging: Staging,
  { drop }: Pick<typeof inBound, 'drop'>,
  question: string,
): Promise<Staging | undefined> {
  const answer = await decide({ content: question })
  if (answer) return staging
  if (answer === false) await drop()
}

/** The codes of the chosen uses. Each goes in at its place in the warehouse's list, or last while fewer stand there. */
export function usesOf({ meterUsage }: Booking, uses: readonly Option[]): string {
  const codes: string[] = []
  for (const { value } of meterUsage ?? uses.slice(0, 1)) {
    const place = uses.findIndex((use) => use.value === value)
    if (place >= 0) codes.splice(place, 0, value)
  }
  return codes.join(',')
}
