import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { beforeAll, expect, it, test } from 'vitest'
import * as reader from 'zxing-wasm/reader'
import * as writer from 'zxing-wasm/writer'
import { comings } from './comings'
import { codesIn } from './readCode'

const module = async (name: string) => {
  const file = await readFile(createRequire(import.meta.url).resolve(`zxing-wasm/${name}.wasm`))
  return { overrides: { wasmBinary: new Uint8Array(file).buffer } }
}
beforeAll(async () => {
  reader.prepareZXingModule(await module('reader/zxing_reader'))
  writer.prepareZXingModule(await module('writer/zxing_writer'))
})

async function picture(text: string, format: 'QRCode' | 'PDF417'): Promise<Blob> {
  const { image, error } = await writer.writeBarcode(text, { format, scale: 4 })
  if (!image) throw new Error(error)
  return image
}

/** As most makers print a text: its bytes alone, and no word about their character set. */
const unnamed = (hex: string) => Buffer.from(hex, 'hex').toString('latin1')

test.each(['QRCode', 'PDF417'] as const)('%s tells its Chinese text', async (format) => {
  const texts = {
    '远传水表418823601，厂家青石\n418823602,418823603': undefined,
    表身号418823601口径: unnamed('b1edc9edbac5343138383233363031bfdabeb6'),
    'DN20 表号 12': undefined,
    水表418823601: unnamed('e6b0b4e8a1a8343138383233363031'),
  }
  for (const [text, printed = text] of Object.entries(texts)) {
    expect(await codesIn(await picture(printed, format))).toEqual([text])
  }
})

it('waits for a code that was taken before to leave the picture', () => {
  const fresh = comings('A')
  expect(fresh(['A', 'B'], 5000)).toEqual(['B'])
  expect(fresh(['A'], 6000)).toEqual([])
  expect(fresh([], 6200)).toEqual([])
  expect(fresh(['A'], 8000)).toEqual(['A'])
})

it('takes a code once, until it has been out of sight for a while', () => {
  const fresh = comings()
  expect(fresh(['A'], 0)).toEqual(['A'])
  expect(fresh(['A', 'B'], 200)).toEqual(['B'])
  expect(fresh([], 400)).toEqual([])
  expect(fresh(['A'], 1600)).toEqual([])
  expect(fresh([], 1800)).toEqual([])
  expect(fresh(['A', 'B'], 3400)).toEqual(['A', 'B'])
})

it('takes a code once, however seldom a slow phone looks', () => {
  const fresh = comings()
  expect([0, 2000, 6000].map((now) => fresh(['A'], now))).toEqual([['A'], [], []])
})
