import type { Check, Field, Form, Step } from './form'

const isEmpty = (value: unknown) => !value || (value as { length?: number }).length === 0

/** Whether a field has no answer yet. */
export const isOpen = <V extends object>(values: V, name: string) =>
  isEmpty(values[name as keyof V])

export const isCheck = <V>(each: Check<V> | Step<V>): each is Check<V> => 'at' in each

const applies = <V>({ when }: Check<V>, values: V) => when?.(values) ?? true

export const isWrong = <V extends object>(check: Check<V>, values: V): boolean =>
  applies(check, values) && (check.wrong ? check.wrong(values) : isOpen(values, check.at))

/** Whether one of the form's buttons demands an answer to the field, as the other answers stand now. */
export const isNeeded = <V>(field: Field<V>, { actions }: Form<V>, values: V): boolean =>
  actions.some(({ before }) =>
    before?.some(
      (each) =>
        isCheck(each) &&
        'name' in field &&
        each.at === field.name &&
        !each.wrong &&
        applies(each, values),
    ),
  )
