import {
  IconCalculator,
  IconCamera,
  IconMapPin,
  IconMapPinFilled,
  IconPencil,
  IconPlus,
  IconPrinter,
  IconReceiptYuan,
  IconRefresh,
  IconScan,
  IconSearch,
} from '@tabler/icons-vue'
import type { IconName } from '../parts/readingMenu'

/** The icons beside fields and in the bar. */
export const icons = {
  calculator: IconCalculator,
  camera: IconCamera,
  more: IconPlus,
  pencil: IconPencil,
  place: IconMapPin,
  placeKnown: IconMapPinFilled,
  print: IconPrinter,
  receipt: IconReceiptYuan,
  refresh: IconRefresh,
  scan: IconScan,
  search: IconSearch,
} satisfies Record<IconName, unknown>

/** What a tap on the icon beside a field does to it. */
export const verbs: Partial<Record<IconName, string>> = {
  calculator: '估算',
  place: '标注',
  placeKnown: '查看',
  refresh: '刷新',
  search: '查询',
}
