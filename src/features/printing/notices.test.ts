import { describe, expect, test } from 'vitest'
import { storage } from '@/platform/storage'
import { initPrinter, lowercaseWritePIC } from './printerCommands'
import { gbk } from './gbk'
import { composeNotice, type Notice } from './notice'
import { noticeValues, type NoticeRow } from './noticeValues'
import { feeNotice, offlineFeeNotice, paymentNotice, previewedNotice, receipt } from './notices'

const row: NoticeRow = {
  clientId: '0102003187',
  clientName: '青石巷便民早餐店',
  address: '河东街道青石巷12号',
  meterNo: '418823607',
  waterState: '01:正常',
  preTo: '1286',
  thisTO: '1304',
  byyl: 18,
  waterPrice: '3.45',
  thiswaterfee: '62.10',
  preCopyDate: '2026-02-10',
  thisCopyDate: '2026-03-11 09:42:00',
}
const fee = { historyFee: '86.40', totalAmount: '148.50' }

storage.set('username', '王芳')
storage.set('userno', '1001')

const ESC = '\x1b'
const GS = '\x1d'
const small = `${ESC}!\0`
const big = `${ESC}!\x10${GS}!\x11`

/** The paper's side of a notice: what a printer that reads GBK is told. */
function printed(notice: Notice, now: Date, values = row): string {
  const writes = composeNotice(notice, noticeValues(values, fee, now))
  const bytes = writes.flatMap((write) => [...write])
  return new TextDecoder('gbk').decode(Uint8Array.from(bytes))
}

const march = new Date(2026, 2, 11, 9, 45, 5)
const top = `${ESC}@${big}   Halvenor市供水   \r\n  有限责任公司  \r\n`
const title = `${small}\r\n   2026年3月水费通知单(预告知)  \r\n\r\n用户编号:${big}0102003187\r\n`
const reading =
  `${small}用户名称：青石巷便民早餐店\r\n用户地址：河东街道青石巷12号\r\n表身号：418823607\r\n` +
  '上期行至:1286\r\n本期行至:1304\r\n实用水量:18 吨\r\n水费单价:3.45 元\r\n'
const owed = `历史欠费:86.40 元\r\n应缴水费合计:${big}148.50\r\n`
const footer =
  `${small}上期抄表时间:2026-02-10\r\n本期抄表时间:2026-03-11 09:42:00\r\n` +
  '打印日期:2026-03-11 09:45:05\r\n抄表员：王芳\r\n抄表员联系电话：\r\n'

test.each([
  ['from the preview', previewedNotice, top + title + reading + owed + footer],
  ['after a reading', feeNotice, `${top}${title}${reading}\r\n${small}${owed}${footer}`],
  [
    'offline',
    offlineFeeNotice,
    `${top}${title}${reading}\r\n${small}本期水费:62.10 元\r\n${footer}`,
  ],
])('the notice %s', (_, notice, expected) => {
  expect(printed(notice, march)).toBe(expected)
})

test('what a row lacks is left blank, and the phone number is printed once it is known', () => {
  storage.set('userPhone', '13800000000')
  const text = printed(previewedNotice, march, { ...row, meterNo: 'undefined', address: null })
  expect(text).toContain('用户地址：\r\n表身号：\r\n')
  expect(text).toMatch(/抄表员联系电话：13800000000\r\n$/)
  storage.remove('userPhone')
})

test.each([
  [new Date(2026, 2, 25), '2026年3月', '用户编号:'],
  [new Date(2026, 2, 26), '2026年4月', '用户编号:'],
  [new Date(2026, 0, 31), '2026年2月', '用户编号:'],
  [new Date(2026, 10, 30), '2026年12月', '用户编号:'],
  [new Date(2026, 11, 25), '2026年12月', '客户编号：'],
  [new Date(2026, 11, 26), '2027年1月', '客户编号：'],
])('the month of a notice printed on %s', (now, noticeMonth, numberLabel) => {
  expect(noticeValues(row, fee, now)).toMatchObject({ noticeMonth, numberLabel })
})

describe('the notice with payment codes', () => {
  const writes = composeNotice(paymentNotice, noticeValues(row, fee, march))

  test('sends each text behind a single zero byte', () => {
    const company = '   OstrevanBrevalin公用水务有限公司  \r\n\n'
    expect(writes.slice(0, 2).flatMap((write) => [...write])).toEqual([27, 64, 0, ...gbk(company)])

    const texts = writes.filter(([first]) => first === 0)
    expect(texts.map((text) => new TextDecoder('gbk').decode(text.slice(1)))).toEqual([
      company,
      '\t水费缴纳通知单   \r\n\n',
      '户 名:青石巷便民早餐店\r\n',
      '户 号:0102003187\r\n',
      '地 址:河东街道青石巷12号\r\n\n',
      '抄 见 度:1304\r\n\n',
      '用水状态:01:正常\r\n\n',
      '实用水量:18\r\n\n',
      '水费单价:3.45 元/吨\r\n\n',
      '抄表员:1001\r\n',
      '抄表日期: 2026-03-11 09:42:00\r\n',
      '供水热线:0000-5550123   \r\n',
      '\r\n   微信  \r\n',
      '\r\n   支付宝  \r',
      '\r\n 扫描二维码进行自助缴费   \r\n',
      expect.stringMatching(
        /^温馨提示：.*\(TEL:0000-5550123\),查询缴费时间和金额。\r\n\r\n\n\n\n$/,
      ),
    ])
  })

  test('draws both codes, each under its own name', () => {
    const codes = writes.flatMap((write, index) => (write[1] === 97 ? [index] : []))
    expect(codes).toEqual([13, 15])
    // The link's length plus 3 stands before its data.
    expect(codes.map((index) => [...writes[index].slice(22, 24)])).toEqual([
      [46, 0],
      [31, 0],
    ])
  })

  test('a code is sent as the printer expects it, however long its link is', () => {
    const link = 'x'.repeat(300)
    expect([...lowercaseWritePIC(link, 6)]).toEqual([
      ...[27, 97, 1],
      ...[29, 40, 107, 3, 0, 49, 67, 6],
      ...[29, 40, 107, 3, 0, 49, 69, 80],
      ...[29, 40, 107, 47, 1, 49, 80, 48, ...new Array(300).fill(120)],
      ...[29, 40, 107, 3, 0, 49, 81, 48],
    ])
  })
})

test('text becomes GBK', () => {
  expect(gbk('A水费￥')).toEqual([0x41, 0xcb, 0xae, 0xb7, 0xd1, 0xa3, 0xa4])
  expect(gbk('¥5')).toEqual([0xa3, 0xa4, 0x35])
  expect(gbk('𠮷😀é한')).toEqual([0x3f, 0x3f, 0xa8, 0xa6, 0x3f])
  expect(gbk('\u3000')).toEqual([0xa1, 0xa1])
  expect([...initPrinter()]).toEqual([0x1b, 0x40])
})

test('the receipt has four blocks, and adds what is owed to what this reading will cost', () => {
  const owing = { ...row, finished: 1, arrearsMoney: '86.40', sfje: '62.10' }
  const blocks = printed(receipt, march, owing).split(small)
  expect(blocks).toEqual([
    `${ESC}@`,
    '      Myrthal市水务有限责任公司\r\n\r\n',
    '用户编号：',
    '0102003187\r\n',
    expect.stringMatching(/^用户名称：/),
  ])
  expect(printed(receipt, march, owing)).toContain(
    '历史欠费:86.40 元\r\n合计金额:148.50 元\r\n抄表员:王芳',
  )
  const takenBack = { ...owing, finished: 0 }
  expect(printed(receipt, march, takenBack)).toContain('合计金额:86.40 元')
})
