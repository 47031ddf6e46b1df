import type { Coded } from '@/common/dictionary'

/** A few values that a reader types or picks over the record. */
export interface ReadingForm {
  title: string
  inputs: readonly Input[]
  /** Takes the values in the order of the inputs, of what was picked its code. True closes the form. */
  send(values: string[]): Promise<boolean>
}

export interface Input {
  label: string
  placeholder?: string
  numeric?: boolean
  /** Takes nothing but digits. */
  digits?: boolean
  /** More than fits on a line. */
  long?: boolean
  /** A remark: what is typed comes behind it. */
  remark?: boolean
  maxLength?: number
  /** What stands in it at first. */
  value?: string
  /** Only to be read. */
  fixed?: boolean
  /** Picked instead of typed. A choice goes when another value brings another list. */
  entries?(values: readonly string[]): readonly Coded[]
}
