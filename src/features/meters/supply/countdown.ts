const OVER = '已超时'

/** "1时05分5秒" as it reads so many seconds later: a part that hasn't changed stays as the server wrote it. */
export function countedDown(text: string, passed: number): string {
  const parts = /^(?:(\d+)时)?(?:(\d+)分)?(\d+)秒$/.exec(text)
  if (!parts) return text
  const [hours, minutes, seconds] = parts.slice(1)
  const afterMinutes = Number(seconds)
  const afterHours = Number(minutes ?? 0) * 60 + afterMinutes
  const left = Number(hours ?? 0) * 3600 + afterHours - passed
  if (left < 0) return OVER
  const part = (unchangedFor: number, asItCame: string, now: number) =>
    passed > unchangedFor ? String(Math.floor(now)) : asItCame
  const written = [`${part(0, seconds, left % 60)}秒`]
  if (minutes !== undefined)
    written.unshift(`${part(afterMinutes, minutes, hours ? (left / 60) % 60 : left / 60)}分`)
  if (hours !== undefined) written.unshift(`${part(afterHours, hours, left / 3600)}时`)
  return written.join('')
}
