const OVER = '已超时'

/** "1时0分5秒" as it reads so many seconds later. */
export function countedDown(text: string, passed: number): string {
  const parts = /^(?:(\d+)时)?(?:(\d+)分)?(\d+)秒$/.exec(text)
  if (!parts) return text
  const [hours, minutes, seconds] = parts.slice(1)
  const left = Number(hours ?? 0) * 3600 + Number(minutes ?? 0) * 60 + Number(seconds) - passed
  if (left < 0) return OVER
  const short = `${left % 60}秒`
  if (minutes === undefined) return short
  if (hours === undefined) return `${Math.floor(left / 60)}分${short}`
  return `${Math.floor(left / 3600)}时${Math.floor(left / 60) % 60}分${short}`
}
