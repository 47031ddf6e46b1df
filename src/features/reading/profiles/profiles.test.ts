import { describe, expect, test, vi } from 'vitest'
import {
  copyTaskColumns,
  rereadTaskColumns,
  reviewTaskColumns,
} from '@/common/sqllite_utils/schema/downloadColumns'
import { editions } from '@/config/editions'
import type { ReadingProfile } from '../profile'
import type { ReadingColumn } from '../row'
import { columnsToWrite, type Reading } from '../rules/savedColumns'
import { typedNumber } from '../rules/typedText'
import { usageOf } from '../rules/usage'
import { sentColumns, uploadForms } from '../upload/sentRecord'
import { usualCustomer } from './tryScreens.fake'

/** All that the files of this folder tell of screens. */
const modules = import.meta.glob<Record<string, object>>(
  ['./*.ts', '!./*.test.ts', '!./*.fake.ts'],
  {
    eager: true,
  },
)
const isScreen = (entry: [string, object]): entry is [string, ReadingProfile] =>
  ['checks', 'menu', 'layout'].every((part) => part in entry[1])
const screens = Object.values(modules)
  .flatMap((module) => Object.entries(module))
  .filter(isScreen)

test('every screen is tried by tryScreens', () => {
  const tests = import.meta.glob<string>('./*.test.ts', {
    eager: true,
    query: '?raw',
    import: 'default',
  })
  const tried = Object.values(tests)
    .join()
    .matchAll(/screens: \{(.+?)\}/gs)
  const known = [
    ...[...tried].flatMap(([, names]) => names.match(/\w+/g)),
    'copyMeterDetail', // by session.test.ts
    'meterDetail', // by meterDetail.test.ts
    'ulvassoFamily', // is no screen, but what several share
  ]
  expect(screens.map(([name]) => name).filter((name) => !known.includes(name))).toEqual([])
})

const pages = import.meta.glob<string>('@/pages/**/copyMeterDetail*.vue', {
  eager: true,
  query: '?raw',
  import: 'default',
})
const ownScreens = editions.filter((edition) => screens.some(([name]) => name === edition))
test.each(ownScreens)('%s opens the screen of its name', async (edition) => {
  vi.resetModules()
  vi.stubEnv('VITE_EDITION', edition)
  const { readingScreen } = await import('../readingScreen')
  const page = pages[`/src${readingScreen([])({}, 0).page}.vue`]
  expect(page, 'see readingScreen.ts').toContain(`:profile="${edition}"`)
})

const downloaded = {
  tb_task: copyTaskColumns,
  tb_task_fh: reviewTaskColumns,
  tb_task_fc: rereadTaskColumns,
}
const evidence = ['PhotoFile', 'voiceFile', 'videoFile']
test.each(Object.entries(uploadForms))('each column sent by the %s form has a value', (_, form) => {
  const saved = screens.flatMap(([, { save }]) => Object.keys(columnsToWrite(save, aReading)))
  const known = [...saved, ...evidence, ...downloaded[form.table]].join().toLowerCase().split(',')
  const empty = sentColumns(form).filter((column) => !known.includes(column.toLowerCase()))
  expect(empty, 'neither downloaded nor saved: see downloadColumns.ts').toEqual([])
})

describe.each(screens)('%s', (name, { upload, save, entry, usage: rules }) => {
  test('only digits are a reading', () => {
    const type = (keys: string) =>
      [...keys].reduce((typed, key) => entry.clean(typed + key, { ...usualCustomer, rowid: 1 }), '')
    expect(['-12', '1+2.5', '.5', '1e'].map(type).map(typedNumber)).toEqual([12, 12, undefined, 1])
  })

  test.each([
    [{ preTo: '100', oldTo: '160', newTO: '5', changewater: '170' }, 68, 83],
    [{ preTo: '10', oldTo: '12', newTO: '0', changewater: '2' }, 15, 5],
    [{ preTo: '0', oldTo: '850', newTO: '0', changewater: '0' }, 863, 13],
    [{ preTo: '0', changewater: '50' }, 13, 63],
  ])('13 on a zeroed meter of %j', (columns, usage, onComponentScreen) => {
    const row = { ...usualCustomer, ...columns, rowid: 1, userState: '05:归零' }
    const expected = name === 'meterDetail' ? onComponentScreen : usage
    expect(usageOf(rules, 13, row)).toBe(expected)
  })

  test("whatever a save writes stands in the screen's upload and in the day's", () => {
    const written = Object.keys(columnsToWrite(save, aReading)) as ReadingColumn[]
    written.push('PhotoFile', 'gpspoint', 'waterState')
    if (save.placePhotos) written.push('basicpicno')
    if (save.placePoint) written.push('basicgpspoint')
    if (entry.keepsMethod) written.push('checkManner')
    const { full, review, reread } = uploadForms
    const ofTheDay = { 1: full, 4: review, 5: reread }[upload.taskType]
    for (const form of [upload, ofTheDay]) {
      const sent = [...sentColumns(form), ...onlyOnPhone]
      const forgotten = written.filter((column) => !sent.includes(column))
      expect(forgotten, 'saved and never sent: see recordColumns and uploadForms').toEqual([])
    }
  })
})

/** What a save writes for the phone alone: it reckons with them, and the server reckons for itself. */
const onlyOnPhone: ReadingColumn[] = ['byyl', 'sfje', 'thiswaterfee']

const aReading: Reading = {
  row: { ...usualCustomer, rowid: 1 },
  reading: 110,
  usage: 10,
  supplement: 0,
  extraFee: 0,
  reference: 10,
  mayReadLower: false,
  memo: '',
  checkManner: '',
  fee: '25.00',
  shownFee: '25.00',
  mark: 0,
  at: '2026-03-01',
  photoTaken: false,
  photos: [],
  setting: () => false,
}
