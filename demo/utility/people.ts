/*
 * Composes names, addresses and phone numbers for customers. Names and phones draw from the
 * caller's generator, whereas an address follows from the kind, the street and the place in the
 * book alone.
 */
import type { Random } from './random'

const families = '许陆程顾沈苏叶韩唐冯董萧江方石崔潘姜范汪'
const given =
  '知夏 小满 望舒 南乔 建国 秀兰 志远 雨桐 海燕 文博 桂英 浩然 静怡 德明 晓东 玉珍 子轩 丽华 长江 思源'
const shops =
  '便民早餐店 老街面馆 鲜果铺 五金日杂 理发店 诚信药房 宏达汽修 金桂洗衣 小城咖啡 福满楼饭店 晨光文具 平价超市'
const offices = '社区卫生服务站 第二小学食堂 居委会活动室 幼儿园 老年大学 消防微型站 公共厕所'

export type CustomerKind = 'household' | 'shop' | 'office'

export function customerName(kind: CustomerKind, street: string, random: Random): string {
  if (kind === 'household') return random.pick([...families]) + random.pick(given.split(' '))
  return street + random.pick((kind === 'shop' ? shops : offices).split(' '))
}

/** Some addresses are long: they must wrap on the phone, not be cut. */
export function customerAddress(kind: CustomerKind, street: string, no: number): string {
  const house = `河东街道${street}${9 + Math.floor(no / 12)}号`
  if (kind === 'office') return house
  if (kind === 'shop') return `${house}${1 + (no % 3)}幢底商${1 + (no % 9)}号`
  if (no % 19 === 0)
    return `河东街道${street}老粮站家属院${1 + (no % 6)}号楼2单元负一层东侧设备间旁水表井内`
  // Floors rise by one every two customers and start again after six. Number 25 lives at house 11,
  // building 2, unit 2, room 102.
  const floor = 1 + (Math.floor(no / 2) % 6)
  return `${house}${1 + (no % 4)}幢${1 + (no % 3)}单元${floor}0${1 + (no % 2)}室`
}

export function mobile(random: Random): string {
  return `13${random.between(100000000, 999999999)}`
}
