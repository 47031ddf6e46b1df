import { onlyFrom, type Sent } from './sent'

// How the user hears of what stayed on the phone after a sending.

/** 张三（照片未上传） */
export const withReason = ({ name, reason }: Sent['left'][number]) =>
  reason ? `${name}（${reason}）` : name

/** By name: 张三（照片未上传）、李四（户号不存在）. Without any, what stopped the sending. Empty when all went out. */
export const leftBehind = (results: readonly Pick<Sent, 'left' | 'stop' | 'message'>[]): string =>
  results
    .flatMap(({ left }) => left)
    .map(withReason)
    .join('、') ||
  (results.find(({ stop }) => stop)?.message ?? '')

/** By number, where names would say too much: 3条未上传成功，网络异常. Empty when all went out. */
export const countLeft = ({ left }: Pick<Sent, 'left'>, unit: string, reason = left[0]?.reason) =>
  left.length ? [`${left.length}${unit}未上传成功`, reason].filter(Boolean).join('，') : ''

/** Who must sign in himself, if anybody. */
export const awaitedWords = ({ awaited }: Sent): string | undefined =>
  awaited.length ? `有数据${onlyFrom(awaited.join('、'))}` : undefined
