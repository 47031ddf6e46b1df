import { cancelManualZero, manualZero } from '@/api/copy'
import { getClientInfos, updClientInfo } from '@/api/customers'
import {
  listPhotos,
  PHOTO_NOT_SAVED,
  photographed,
  savePhoto,
  type PhotoRecord,
} from '@/common/photos'
import { dictionary } from '@/common/dictionary'
import { byAccount } from '@/engines/forms/neededCustomer'
import { freshPoint, lastPoint, pointText } from '@/common/position'
import { complain, problemText } from '@/common/problemText'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { checkOpenGPSServiceByAndroid, getFeeList, showTime } from '@/common/util'
import { isSwitchedOn } from '@/config/phoneSettings'
import { myNewUpload, sendPhoto, type CapturedTask } from '@/engines/photos'
import { feeParameters } from '@/features/dictionary'
import { pickImages, takePhoto } from '@/platform/camera'
import { clockIsOff } from '@/platform/clock'
import { confirm, showLoading, toast, withLoading } from '@/platform/dialogs'
import { getLocation, askedLocationState, openLocationSettings } from '@/platform/location'
import { navigation, type PageQuery } from '@/platform/navigation'
import { networkType } from '@/platform/network'
import { play } from '@/platform/sound'
import { storage } from '@/platform/storage'
import { vibrate } from '@/platform/vibration'
import { sendsByItself } from '@/store/user'
import { readingOutbox } from '../upload/readingOutbox'
import { readLastPhoto, recogniseMeter } from './recogniseMeter'
import { noCodes, type CodeBook, type ReadingTable, type TaskRow } from '../row'
import type {
  PhotoRules,
  PhotoService,
  PositionService,
  ReadingScreen,
  ReadingServices,
} from './services'

const sounds = { above: '/static/audio/ccycsx.mp3', below: '/static/audio/ccycxx.mp3' }

const screen: Omit<ReadingScreen, keyof PageAsks> = {
  toast: ({ text, success }) => toast(text, { icon: success ? 'success' : undefined }),
  // Without a cancel key, but the reader can still turn away from it.
  tell: (content, { title = '提示', confirmText = '确定' } = {}) =>
    confirm({ title, content, confirmText, cancelText: undefined }),
  confirm: (content) => confirm({ title: '提示', content }),
  loading: showLoading,
  open: (address, query) => navigation.open(address, query as PageQuery),
  byAccount,
}

const position: PositionService = {
  allowed: async () => (await askedLocationState()) !== 'denied',
  async openSettings() {
    if (!(await openLocationSettings())) toast('请在手机的系统设置中允许使用位置信息')
  },
  switchedOff: checkOpenGPSServiceByAndroid,
  findable: () => !['none', '2g'].includes(networkType()),
  freshPoint,
  lastPoint,
}

/** Shows a picture that was just taken. True when the reader keeps it. */
export type KeepPhoto = (picture: Blob) => Promise<boolean>

/** Where the phone is, as its satellites say it. Kept for whoever else writes it on a photo. */
async function placeOfPhoto(maximumAge: number): Promise<string> {
  storage.remove('gsPosition')
  const fix = await getLocation({ maximumAge }).catch(() => undefined)
  if (!fix) return ''
  storage.remember('gsPosition', pointText(fix))
  return pointText(fix)
}

function photoService(keep: KeepPhoto): PhotoService {
  async function watermarked(table: ReadingTable, row: TaskRow, maximumAge: number) {
    let path: string | undefined
    // It is looked for while the reader stands at the camera.
    const task = { ...row, table, place: placeOfPhoto(maximumAge) }
    await myNewUpload(undefined, task as unknown as CapturedTask, (saved) => (path = saved))
    const isKept = path !== undefined && (await listPhotos({ path })).length > 0
    return isKept ? { kept: Promise.resolve(true) } : undefined
  }

  async function plain(table: ReadingTable, row: TaskRow, rules: PhotoRules) {
    const picture =
      rules.source === 'camera' ? await takePhoto() : (await pickImages({ count: 1 }))[0]
    if (!picture || (rules.asks && !(await keep(picture)))) return undefined
    return { kept: store(picture, table, row, rules) }
  }

  async function store(picture: Blob, table: ReadingTable, row: TaskRow, rules: PhotoRules) {
    let photo: PhotoRecord
    try {
      const listed = rules.joinsRow ? 'at once' : 'when done'
      photo = await savePhoto(picture, { ...photographed(table, row), kind: 'zc', listed })
    } catch (error) {
      toast(problemText(error, PHOTO_NOT_SAVED))
      return false
    }
    if (rules.saved) screen.toast(rules.saved)
    // It travels while the reader goes on; without an answer it waits for the bulk upload.
    if (!rules.sentLater) void send(photo, rules)
    return true
  }

  async function send(photo: PhotoRecord, { namesCustomer, notTaken }: PhotoRules) {
    const details = namesCustomer ? { clientId: text(photo.clientId) } : undefined
    const isTaken = await sendPhoto(photo, details)
    if (isTaken === false && notTaken && networkType() !== 'none') toast(notTaken)
  }

  return {
    take: (table, row, rules, maximumAge) =>
      rules.watermark ? watermarked(table, row, maximumAge) : plain(table, row, rules),
    recognise: recogniseMeter,
    readLast: readLastPhoto,
  }
}

async function codes(): Promise<CodeBook> {
  const kinds = (Object.keys(noCodes) as (keyof CodeBook)[]).map((kind) => [
    kind,
    dictionary.kind(kind),
  ])
  return Object.fromEntries(kinds) as CodeBook
}

async function fee(table: ReadingTable, row: TaskRow, usage: number) {
  const { reducstate, reducratio } = row
  const task = { ...row, reducstate: text(reducstate), reducratio: text(reducratio) }
  const estimate = await getFeeList({ selectSql }, table, text(row.clientId), usage, 0, task)
  return estimate.actArrayMoney === 'NaN' ? undefined : estimate.actArrayMoney
}

async function renewPrices(): Promise<boolean> {
  try {
    toast(await withLoading('数据更新中...', () => feeParameters.run()))
    return true
  } catch (error) {
    complain(error)
    return false
  }
}

/** What comes up over the record itself. */
export type PageAsks = Pick<
  ReadingScreen,
  'path' | 'ask' | 'fill' | 'pickPoint' | 'here' | 'leave' | 'goesToCheck' | 'wasAtCheck'
>

/** What a page adds to the phone: the notice of another feature, and its ways of asking. */
export type FromThePage = Pick<ReadingServices, 'notice'> & {
  asks: PageAsks
  keepPhoto?: KeepPhoto
}

/** The services of a reading page on a real phone. */
export function phoneServices({
  notice,
  asks,
  keepPhoto = async () => true,
}: FromThePage): ReadingServices {
  return {
    screen: {
      ...screen,
      ...asks,
      ask(question, facts) {
        if (question.sound) play(sounds[question.sound])
        if (question.do === 'ask' && question.vibrates) vibrate(400)
        return asks.ask(question, facts)
      },
    },
    position,
    photos: photoService(keepPhoto),
    customer: { updClientInfo, getClientInfos, manualZero, cancelManualZero },
    outbox: readingOutbox,
    notice,
    fee,
    renewPrices,
    codes,
    setting: isSwitchedOn,
    walksAll: () => storage.get('switchValue') !== false,
    online: () => networkType() !== 'none',
    sendsByItself,
    clockIsOff,
    now: () => showTime(),
  }
}
