import {
  initPrinter,
  lowercaseWrite,
  lowercaseWritePIC,
  plainWrite,
  uppercaseWrite,
  type Bytes,
} from './printerCommands'
import type { NoticeValues } from './noticeValues'

const write = { large: uppercaseWrite, normal: lowercaseWrite, plain: plainWrite }

/** A text as it stands, or a value between its label and its unit. */
export type NoticeLine = string | readonly [label: string, value: keyof NoticeValues, unit?: string]

interface Text {
  size: keyof typeof write
  lines: readonly NoticeLine[]
  /** What follows the last line. */
  end: string
}
interface Code {
  link: string
  moduleSize: number
}
export type Notice = readonly (Text | Code)[]

const NEW_LINE = '\r\n'

const inSize =
  (size: Text['size']) =>
  (lines: readonly NoticeLine[], end = NEW_LINE): Text => ({ size, lines, end })

export const large = inSize('large')
export const normal = inSize('normal')
export const plain = inSize('plain')

/** The notice in the printer's language, one entry a write. */
export function composeNotice(notice: Notice, values: NoticeValues): Bytes[] {
  const textOf = (line: NoticeLine) => {
    if (typeof line === 'string') return line
    const [label, value, unit = ''] = line
    return label + values[value] + unit
  }
  return [
    initPrinter(),
    ...notice.map((part) =>
      'link' in part
        ? lowercaseWritePIC(part.link, part.moduleSize)
        : write[part.size](part.lines.map(textOf).join(NEW_LINE) + part.end),
    ),
  ]
}
