import { uploadBillFile } from '@/api/billForms'
import { isStored, uploadPhotos, type PhotoUpload } from '@/api/file'
import { accountsOf, listPhotos, media, type PhotoRecord } from '@/common/photos'
import { flag, text } from '@/common/stored'
import { reachOf } from '@/common/tasks'
import {
  countLeft,
  demandSender,
  onlyFrom,
  outbox,
  sender,
  type Outbox,
  type PacketAnswer,
  type Sent,
} from '@/engines/outbox'
import { RequestFailed } from '@/http/failure'
import { URL_BASE } from '@/http/httpUtil'
import { identity } from '@/http/mis'
import { files } from '@/platform/files'
import { alert, toast } from '@/platform/dialogs'
import { sendsByItself } from '@/store/user'
import { photoTurns } from './turns'

interface Details extends Pick<PhotoUpload, 'clientId' | 'fileType'> {
  /** What stands for a company or user number that is not known. */
  unknown?: '' | '100'
}

/** Reading a large file takes a moment. If somebody else signs in meanwhile, it doesn't go out. */
async function readFile(path: string | null): Promise<Blob | undefined> {
  const startedBy = sender()
  const file = await files.read(text(path))
  demandSender(startedBy)
  return file
}

const waitingPhotos = ({ unknown = '', ...details }: Details) =>
  outbox({
    title: '照片',
    table: 'pht_record',
    owner: 'userno',
    reach: () => reachOf('tb_task'),
    columns: ['iname', 'ipath', 'clientId', 'taskSent', 'imgtype'],
    name: 'iname',
    waits: () => ({
      sql: `isupload is not '1' and imgtype in (${media.all.map(() => '?').join(', ')})`,
      values: media.all,
    }),
    singly: 3,
    givenUp: 'gone',
    async post([{ iname, ipath, clientId, taskSent, imgtype }]): Promise<PacketAnswer> {
      const file = await readFile(ipath)
      if (!file) return { refused: 'all', message: '照片文件已不在手机上' }
      const { ltdNo, userNo } = identity()
      const sender = { ltdNo: ltdNo || unknown, userNo: userNo || unknown }
      // The reading that the server has doesn't name the photo, so the photo names its customer.
      const late = flag(taskSent) && { taskSent: true, clientId: text(clientId), fileType: 'jpg' }
      const reply = await uploadPhotos([{ file, filename: text(iname) }], {
        ...sender,
        ...details,
        ...late,
        // Meter tasks belong to the edition's own server.
        ...(imgtype === 'changejpg' && { base: URL_BASE }),
      })
      if (!isStored(reply)) throw new RequestFailed(reply)
      return { refused: [], message: '' }
    },
  })

/**
 * Photos, voice notes and videos on record that wait for the business server. Each travels by itself, so one that is
 * large or refused holds up no other. Those that stay behind are named by their customers' account numbers.
 */
export function photoOutbox(details: Details = {}): Outbox {
  const { title, send } = waitingPhotos(details)
  return {
    title,
    async send(only, reached) {
      const sent = await send(only, reached)
      const accounts = await accountsOf(sent.left.map(({ rowid }) => rowid)).catch(() => undefined)
      const left = sent.left.map((photo) => ({
        ...photo,
        name: accounts?.get(photo.rowid) ?? photo.name,
      }))
      return { ...sent, left }
    },
  }
}

/** What the user sees while photos are on their way. */
export const SENDING_PHOTOS = '图片上传中，请稍等'

/**
 * Tells how many photos stayed behind and, unless the line broke, whose they are and why. A colleague's wait until he
 * sends them. False when none stayed behind.
 */
export function tellPhotosLeft({ left, awaited, stop, message }: Sent): boolean {
  const theirs = awaited.length ? `有照片${onlyFrom(awaited.join('、'))}` : ''
  if (!left.length) {
    if (theirs) toast(theirs)
    return theirs !== ''
  }
  if (stop) {
    toast(countLeft({ left }, '张图片', message))
    return true
  }
  const lines = [...new Set(left.map(({ reason }) => reason))].map((reason) => {
    const accounts = left.filter((photo) => photo.reason === reason).map(({ name }) => name)
    return `${reason}。户号：${[...new Set(accounts)].join('、')}`
  })
  const content = [countLeft({ left }, '张图片', ''), ...lines, theirs].filter(Boolean).join('\n')
  void alert({ title: '提示', content })
  return true
}

/** Sends one photo or recording. Gives why it stayed on the phone, if it did. */
export async function sendFile(path: string): Promise<string | undefined> {
  const { left, stop, message } = await photoOutbox().send({ sql: 'ipath = ?', values: [path] })
  if (left.length || stop) return left[0]?.reason || message
  // A colleague's photo waits until he sends it.
  const [waiting] = await listPhotos({ path, sent: false, imgtypes: media.all })
  return waiting && onlyFrom(text(waiting.userno))
}

const inTurn = photoTurns()

/** Sends a photo that was just taken. True when the server has it; undefined when it waits for its maker's login. */
export const sendPhoto = (
  { ipath }: PhotoRecord,
  details?: Details,
): Promise<boolean | undefined> =>
  inTurn(async () => {
    if (!sendsByItself()) return undefined
    await photoOutbox(details).send({ sql: 'ipath = ?', values: [ipath] })
    // Another run may have sent it, and a colleague's photo waits until he sends it.
    return (await listPhotos({ path: text(ipath), sent: true, imgtypes: media.all })).length > 0
  })

/** Pictures of bills and their households, for the workflow engine. Its id for each stays with the record. */
export const billPhotoOutbox = outbox({
  title: '照片',
  table: 'pht_record_billno',
  owner: 'userno',
  columns: ['iname', 'ipath', 'iaddpeople'],
  name: 'iaddpeople',
  waits: () => ({ sql: `isupload is not '1'` }),
  singly: 3,
  givenUp: 'gone',
  async post([{ iname, ipath }]) {
    const file = await readFile(ipath)
    if (!file) return { refused: 'all', message: '照片文件已不在手机上' }
    const { fileid } = await uploadBillFile(file, text(iname))
    return { refused: [], message: '', keeps: { fileid } }
  },
})
