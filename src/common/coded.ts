import { text } from './stored'

// A coded value is kept as its code and its name: "2:正常". Some columns hold the code alone.

/** "2:正常" -> "2" */
export function codeOf(value: unknown): string {
  return text(value).split(':')[0]
}

/** "2:正常" -> "正常", '' when there is only a code. */
export function nameOf(value: unknown): string {
  const whole = text(value)
  const colon = whole.indexOf(':')
  return colon < 0 ? '' : whole.slice(colon + 1)
}

/** ("2", "正常") -> "2:正常" */
export function coded(code: unknown, name: unknown): string {
  return `${text(code)}:${text(name)}`
}
