import { copyTaskColumns } from '@/common/sqllite_utils/schema'

export const columns = copyTaskColumns

/** Downloaded reading tasks: mostly codes and numbers, some texts, some members missing or null. */
export const tasks = Array.from({ length: 10_000 }, (_, task) => {
  const row: Record<string, unknown> = {}
  columns.forEach((column, i) => {
    if (i % 11 === 9) return
    if (i % 11 === 7) row[column] = null
    else if (i % 4 === 0) row[column] = (task * 31 + i * 17) % 100_000
    else row[column] = `${i % 9}:${task % 997}`
  })
  return { ...row, address: `滨江区江南大道 ${task} 号 3 幢 2 单元 501 室` } as Record<
    string,
    unknown
  >
})
