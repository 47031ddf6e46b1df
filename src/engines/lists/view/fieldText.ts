import { chooseFrom } from '@/common/chooseFrom'
import { chooseDay } from '@/platform/dialogs'
import { scan } from '@/platform/scanner'
import type { SearchField, Searched } from '../list'
import type { ListState } from '../useList'

/** A label as it stands within a sentence. */
export const bare = (label: string) => label.replace(/[\s：:]/g, '')

/** Whether a field's text is chosen, not typed. */
export const isChosen = ({ kind, options, typed }: SearchField) =>
  kind === 'date' || (options !== undefined && !typed)

/** What stands in the field: an option by its name. */
export function shownText<Name extends string>(
  { name, options }: SearchField<Name>,
  texts: Searched<Name>,
): string {
  const text = texts[name] ?? ''
  return options?.(texts).find(({ value }) => value === text)?.text ?? text
}

/** Lets the user choose or scan a field's text; gives nothing when he goes back without one. */
export async function bring<Name extends string>(
  { name, label, kind, options }: SearchField<Name>,
  typed: Searched<Name>,
): Promise<string | undefined> {
  const title = bare(label)
  if (options) return (await chooseFrom(options(typed), ({ text }) => text, title))?.value
  return kind === 'date' ? chooseDay(typed[name] ?? '', { title }) : scan()
}

export const placeholderOf = (field: SearchField) =>
  field.placeholder ?? `${isChosen(field) ? '请选择' : '请输入'}${bare(field.label)}`

/** Whether a text has found the rows on the screen: whoever types again looks for something else. */
export const hasFound =
  <Row, Name extends string>({ current, searched }: ListState<Row, Name>) =>
  (text: string): boolean =>
    !!current.value.rows?.length && Object.values(searched.value ?? {}).includes(text)
