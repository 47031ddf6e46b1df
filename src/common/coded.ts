import { text } from './stored'

// A coded value is kept as code and name, "2:正常". Some rows hold only one of the two: it stands for both.

/** "2:正常" -> "2" */
export function codeOf(value: unknown): string {
  return text(value).split(':')[0]
}

/** "2:正常" -> "正常" */
export function nameOf(value: unknown): string {
  const whole = text(value)
  return whole.slice(whole.indexOf(':') + 1)
}

/** ("2", "正常") -> "2:正常" */
export function coded(code: unknown, name: unknown): string {
  return [code, name].map(text).filter(Boolean).join(':')
}
