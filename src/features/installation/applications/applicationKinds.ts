const names: Record<string, string> = {
  1: '延时处理',
  2: '暂停处理',
  3: '强制结束处理',
  4: '暂停单据恢复',
  7: '批表审批',
}

/** What an application is for. A kind that nobody knows stands for itself. */
export const kindName = (code: string): string => names[code] ?? code

/** The code of a name; none for what isn't one. */
export const kindCode = (name: string): string =>
  Object.keys(names).find((code) => names[code] === name) ?? ''
