import { company } from '@/config/company'
import { settings } from '@/config/settings'
import { large, normal, plain, type NoticeLine, type Notice } from './notice'

const heading: Notice = [
  large(company.receiptLines),
  normal(['', ['   ', 'noticeMonth', '水费通知单(预告知)  '], '', ['', 'numberLabel']], ''),
  large([['', 'clientId']]),
]

const reading: readonly NoticeLine[] = [
  ['用户名称：', 'clientName'],
  ['用户地址：', 'address'],
  ['表身号：', 'meterNo'],
  ['上期行至:', 'preTo'],
  ['本期行至:', 'thisTO'],
  ['实用水量:', 'byyl', ' 吨'],
  ['水费单价:', 'waterPrice', ' 元'],
]
const arrears: readonly NoticeLine[] = [['历史欠费:', 'historyFee', ' 元'], '应缴水费合计:']
const total = large([['', 'totalAmount']])

const footer = normal([
  ['上期抄表时间:', 'preCopyDate'],
  ['本期抄表时间:', 'thisCopyDate'],
  ['打印日期:', 'printDate'],
  ['抄表员：', 'username'],
  ['抄表员联系电话：', 'userPhone'],
])

/** The notice that is looked at as a page before it is printed. */
export const previewedNotice: Notice = [
  ...heading,
  normal([...reading, ...arrears], ''),
  total,
  footer,
]

/** The notice that follows a saved reading, with the server's fee. */
export const feeNotice: Notice = [
  ...heading,
  normal([...reading, '']),
  normal(arrears, ''),
  total,
  footer,
]

/** The same without a network: the fee is the phone's own estimate. */
export const offlineFeeNotice: Notice = [
  ...heading,
  normal([...reading, '']),
  normal([['本期水费:', 'thiswaterfee', ' 元']]),
  footer,
]

/** A notice with two codes that a customer pays by. */
export const paymentNotice: Notice = [
  plain([`   ${company.smsName}  `], '\r\n\n'),
  plain(['\t水费缴纳通知单   '], '\r\n\n'),
  plain([['户 名:', 'clientName']]),
  plain([['户 号:', 'clientId']]),
  plain([['地 址:', 'address']], '\r\n\n'),
  plain([['抄 见 度:', 'thisTO']], '\r\n\n'),
  plain([['用水状态:', 'waterState']], '\r\n\n'),
  plain([['实用水量:', 'byyl']], '\r\n\n'),
  plain([['水费单价:', 'waterPrice', ' 元/吨']], '\r\n\n'),
  plain([['抄表员:', 'userno']]),
  plain([['抄表日期: ', 'thisCopyDate']]),
  plain([`供水热线:${company.hotline}   `]),
  { link: settings.payment.wechatUrl, moduleSize: 6 },
  plain(['', '   微信  ']),
  { link: settings.payment.alipayUrl, moduleSize: 7 },
  plain(['', '   支付宝  '], '\r'),
  plain(['', ' 扫描二维码进行自助缴费   ']),
  plain(
    [
      `温馨提示：请您在每期接单后15内之内缴费，如逾期不交，每过一日加收万分之二的违约金。未接到缴费通知单的客户，请及时拨打水务服务热线(TEL:${company.hotline}),查询缴费时间和金额。`,
    ],
    '\r\n\r\n\n\n\n',
  ),
]

/** What Myrthal's customers get at the door, with all that they owe. */
export const receipt: Notice = [
  normal(['      Myrthal市水务有限责任公司', '']),
  normal(['用户编号：'], ''),
  normal([['', 'clientId']]),
  normal([
    ...reading,
    // The phone knows neither: the office fills them in by hand.
    '代收垃圾处理费: 元',
    '应收户数:',
    ['历史欠费:', 'arrearsMoney', ' 元'],
    ['合计金额:', 'owed', ' 元'],
    ['抄表员:', 'username'],
    ['抄表时间:', 'thisCopyDate'],
    '',
    '',
  ]),
]
