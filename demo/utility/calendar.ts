const two = (value: number) => String(value).padStart(2, '0')

/** A day of a month that lies so many months back: "2026-12-15". */
export function monthsAgo(months: number, day = 15): string {
  const today = new Date()
  const date = new Date(today.getFullYear(), today.getMonth() - months, day)
  return `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`
}

/** The reading period so many months after this one: "202701". */
export function period(later = 0): string {
  return monthsAgo(-later, 1).replaceAll('-', '').slice(0, 6)
}
