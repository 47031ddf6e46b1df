import { flag } from '@/common/stored'
import type { TaskRow } from '../row'
import { zeroed, type RowTest } from '../rules/rowTests'

/** An entry of a reading screen's menu, or an icon in its bar. */
export interface ReadingMenuEntry {
  text: string
  /** Stands there while the entry's switch is on. */
  whileOn?: string
  does: ActionName
  when?: RowTest
  icon?: IconName
}

export type IconName =
  | 'calculator'
  | 'camera'
  | 'more'
  | 'pencil'
  | 'place'
  | 'placeKnown'
  | 'print'
  | 'receipt'
  | 'refresh'
  | 'scan'
  | 'search'

export type ActionName = MenuAction | OwnAction

/** What only one utility's screen does: its page hands the function over under the same name. */
export type OwnAction =
  | 'bodynumber'
  | 'chargeback'
  | 'contactMeterNo'
  | 'foreFee'
  | 'getUserAddss'
  | 'goHandle'
  | 'openMeminfo'
  | 'openPrinter'
  | 'setAddress'
  | 'showMap'
  | 'showPops'
  | 'unbundling'
  | 'upimagethistobtn'

/** What every screen can do. */
export type MenuAction =
  | 'openLocation'
  | 'openPhotoView'
  | 'openPlacePhotos'
  | 'openNFCview'
  | 'lastPhoto'
  | 'showPop'
  | 'openPhone'
  | 'contactPhone'
  | 'openPlace'
  | 'contactLocation'
  | 'openMeterPlace'
  | 'openAddress'
  | 'waterMeter'
  | 'wells'
  | 'baserice'
  | 'toZeroPage'
  | 'cancelZero'
  | 'toDetails'
  | 'openDetails'
  | 'toTable'
  | 'downloadDate'
  | 'upDateGps'
  | 'cycleCheck'
  | 'printFun'
  | 'buletooth'
  | 'showCost'
  | 'usrtPrint'
  | 'startFlow'
  | 'setColor'
  | 'keyboaguanbi'
  | 'detailsguanbi'
  | 'cancleCopyMeter'

const unread: RowTest = (row) => !flag(row.finished)

/** The entries that several screens offer, under the texts that most of them use. */
export const menu = {
  map: { text: '查看地图', does: 'openLocation' },
  photos: { text: '查看照片', does: 'openPhotoView' },
  placePhotos: { text: '查看表位图', does: 'openPlacePhotos' },
  lastPhotos: { text: '查看上期照片', does: 'lastPhoto' },
  waterState: { text: '用水状态', does: 'showPop' },
  mobileNumber: { text: '电话修改', does: 'openPhone' },
  contactPhone: { text: '联系电话修改', does: 'contactPhone' },
  place: { text: '水表位置', does: 'openPlace' },
  basePrice: { text: '强制基价', does: 'baserice' },
  zero: { text: '手工归零', does: 'toZeroPage' },
  customerQuery: { text: '用户查询', does: 'toDetails' },
  meterWell: { text: '表井管理', does: 'toTable' },
  refresh: { text: '数据刷新', does: 'downloadDate' },
  position: { text: 'GPS更新', does: 'upDateGps' },
  cancelZero: {
    text: '取消归零',
    does: 'cancelZero',
    when: (row) => unread(row) && zeroed(row),
  },
  cancelReading: {
    text: '取消抄表',
    does: 'cancleCopyMeter',
    when: (row) => flag(row.finished) && !flag(row.isupload),
  },
  tag: { text: '扫描绑定NFC', does: 'openNFCview' },
} satisfies Record<string, ReadingMenuEntry>

/** What the menu offers to others, but not to this customer. */
export const heldBack = (entries: readonly ReadingMenuEntry[], row: TaskRow): ActionName[] =>
  entries.filter(({ when }) => when && !when(row)).map(({ does }) => does)
