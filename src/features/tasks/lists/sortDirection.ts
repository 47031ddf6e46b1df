import { storage, storedText } from '@/platform/storage'

const names = { asc: '正序', desc: '倒序' } as const

/** The direction in which the reader wants the customers of a book; the phone remembers its name. */
export const sortDirection = {
  name: () => storedText('sortdatalist') || names.asc,
  get: () => (sortDirection.name() === names.desc ? 'desc' : 'asc') as keyof typeof names,
  flip: () => storage.set('sortdatalist', names[sortDirection.get() === 'asc' ? 'desc' : 'asc']),
}
