import { vi } from 'vitest'
import type { CopyDataRecord } from '@/api/copy'
import type { ClientInfo } from '@/api/customers'
import type { PhoneSetting } from '@/config/phoneSettings'
import { readingOutbox, type PostReadings } from '../upload/readingOutbox'
import { noCodes, type CodeBook } from '../row'
import type { PhotoService, ReadingServices } from './services'

/** For unit tests: a server that takes readings, and a phone in the hand of a reader who confirms everything. */
export function phone(settings: Partial<Record<PhoneSetting | 'walksAll', boolean>> = {}) {
  const received: CopyDataRecord[] = []
  const said: string[] = []
  let seconds = 0
  let atCheck = ''
  const server = vi.fn<PostReadings>(async (_form, { param }) => {
    received.push(...param)
    return { refused: [], message: '' }
  })
  const services = {
    screen: {
      path: '/pages/data/copyMeterDetail',
      toast: ({ text }) => void said.push(text),
      tell: async (text, { title = '' } = {}) => said.push(text || title) > 0,
      ask: vi.fn<ReadingServices['screen']['ask']>(async ({ text }) => said.push(text) > 0),
      confirm: async (text) => said.push(text) > 0,
      byAccount: (find) => find('A1'),
      fill: vi.fn<ReadingServices['screen']['fill']>(),
      pickPoint: async () => '121.5,31.2',
      loading: (text) => {
        said.push(text)
        return { close: () => said.push('-') }
      },
      open: async (address) => void said.push(address),
      here: async () => {},
      leave: () => void said.push('left'),
      goesToCheck: (task) => void (atCheck = task),
      wasAtCheck: (task) => task === atCheck,
    },
    position: {
      allowed: async () => true,
      openSettings: async () => true,
      switchedOff: async () => false,
      findable: () => true,
      freshPoint: vi.fn<ReadingServices['position']['freshPoint']>(async () => '110.1,25.2'),
      lastPoint: () => '110,25',
    },
    photos: {
      take: vi.fn<PhotoService['take']>(async () => ({ kept: Promise.resolve(true) })),
      recognise: vi.fn<PhotoService['recognise']>(async () => 123),
      readLast: vi.fn(async () => 123),
    },
    outbox: (form) => readingOutbox(form, server),
    customer: {
      updClientInfo: vi.fn(async () => ({ code: 200 })),
      getClientInfos: vi.fn(async () => ({ code: '200', data: [] as ClientInfo[] })),
      manualZero: vi.fn(async () => ({ code: 200 })),
      cancelManualZero: vi.fn(async () => ({ code: 500, msg: '已结算' })),
    },
    fee: async (_table, _row, usage) => (usage * 3).toFixed(2),
    renewPrices: vi.fn(async () => true),
    notice: vi.fn(async () => {}),
    codes: async (): Promise<CodeBook> => ({
      ...noCodes,
      waterstatus: [{ pam: '01', pav: '正常' }],
      cardstatus: [{ pam: '02', pav: '换表' }],
    }),
    setting: (key) => settings[key] === true,
    walksAll: () => settings.walksAll !== false,
    online: vi.fn(() => true),
    sendsByItself: vi.fn(() => true),
    clockIsOff: () => false,
    now: () => `2026-03-01 08:00:${String(seconds++).padStart(2, '0')}`,
  } satisfies ReadingServices
  return { received, said, services, server }
}
