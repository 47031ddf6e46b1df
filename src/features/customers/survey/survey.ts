import { meterSurvey, type ClientInfo, type MeterSurvey } from '@/api/customers'
import { dictionary, optionsOf, type DictionaryKind } from '@/common/dictionary'
import { lastPoint } from '@/common/position'
import { text, type StoredValue } from '@/common/stored'
import type { Option } from '@/engines/forms'
import { neededCustomer } from '@/engines/forms/neededCustomer'
import { accepted, identity } from '@/http/mis'
import { storage, storedText } from '@/platform/storage'

/** Who opens a survey hands over the customer, or an earlier survey, which spells some members otherwise. */
type HandedOver = ClientInfo & Partial<Record<'cardname' | 'meterno' | 'sealno', StoredValue>>

/** The customer whose meter is surveyed; who comes without one is asked for him. */
export async function surveyedCustomer(): Promise<ClientInfo | undefined> {
  const record = handedOver()
  if (!text(record?.clientId)) return neededCustomer()
  const { cardname, meterno, sealno } = record!
  return { clientName: cardname, meterNo: meterno, sealNo: sealno, ...record }
}

/**
 * Names the survey for its draft. An earlier one has no number: only what it says tells it from the others and from a
 * new one.
 */
export function surveyId(): string {
  const { cardname, address, meterno, sealno } = handedOver() ?? {}
  const isEarlier = meterno !== undefined || cardname !== undefined
  return isEarlier ? `survey ${[cardname, address, meterno, sealno].map(text).join()}` : 'survey'
}

function handedOver(): HandedOver | undefined {
  try {
    return (JSON.parse(storedText('waterNews')) ?? undefined) as HandedOver | undefined
  } catch {
    return undefined
  }
}

/** The entries of a kind, to choose from. */
export const kind = (pan: DictionaryKind): Option[] => optionsOf(dictionary.kind(pan))

/** Some entries mean something by their place in the list, whatever codes a utility gives them. */
export const isEntry = (pan: DictionaryKind, place: 1 | 2 | 3, option?: Option): boolean =>
  option !== undefined && option.value === kind(pan)[place - 1]?.value

/** What is chosen from the dictionary: the label and the kind of each, by its name in the survey. */
export const choices = <Name extends string>(
  kinds: Readonly<Record<Name, readonly [label: string, pan: DictionaryKind, ...more: unknown[]]>>,
) => ({
  pick: (name: Name) => ({
    kind: 'choice' as const,
    name,
    label: `${kinds[name][0]}：`,
    options: () => kind(kinds[name][1]),
  }),
  isPicked: (name: Name) => ({ at: name, text: `请选择${kinds[name][0]}` }),
})

type Found = Omit<
  MeterSurvey,
  'clientId' | 'oldMeterNo' | 'oldCaliber' | 'oldMeterType' | 'gpspoint'
>

/** Sends what was found, beside what the office had on record. */
export async function sendSurvey(customer: ClientInfo, found: Found): Promise<string> {
  const survey = {
    clientId: text(customer.clientId),
    oldMeterNo: text(customer.meterNo),
    oldCaliber: text(customer.cliber),
    oldMeterType: text(customer.meterType),
    gpspoint: lastPoint(),
    ...found,
  }
  await accepted(meterSurvey(survey))
  const { ltdNo, userNo } = identity()
  storage.set('waterdata', { ltdNo, userNo, ...survey })
  return '修改成功'
}
