import { shallowRef } from 'vue'
import { listPhotos, withoutLostPhotos } from '@/common/photos'
import type { Outbox, Sent } from '@/engines/outbox'
import { photoOutbox } from '@/engines/photos'
import { oneAtATime } from '@/common/oneAtATime'
import { confirm, toast } from '@/platform/dialogs'
import { networkType } from '@/platform/network'
import { changes, everyonesChanges, removals } from './outboxes'
import type { Work } from './works'

interface Progress {
  text: string
  place?: number
  total?: number
}
type Reached = (now: Progress) => void

const { running, alone } = oneAtATime<Progress>()
/** The upload that runs, whichever page began it. */
export const runningUpload = running
/** Photos that the last upload left behind, and why. */
export const photosLeft = shallowRef<Sent['left']>([])

const ROWS = '正在上传中...'
const PHOTOS = '图片上传中，请稍等'

const sendRows = (outbox: Outbox, reached: Reached) =>
  outbox.send(undefined, (place, total) => reached({ text: ROWS, place, total }))

/** Those of all meter tasks, or one of them. Gives nothing when none waits. */
async function sendPhotos(reached: Reached, only?: number): Promise<Sent | undefined> {
  const waiting = await listPhotos({ sent: false, imgtypes: ['changejpg'] })
  if (!(await withoutLostPhotos(waiting)).length) return undefined
  const which = { sql: `imgtype = 'changejpg' and rowid is coalesce(?, rowid)`, values: [only] }
  const sent = await photoOutbox().send(which, (place, total) =>
    reached({ text: PHOTOS, place, total }),
  )
  const others = only ? photosLeft.value.filter(({ rowid }) => rowid !== only) : []
  photosLeft.value = [...others, ...sent.left]
  return sent
}

const failure = ({ left: [first, ...others] }: Sent, what: string) =>
  first && `${others.length + 1}${what}未上传成功，${first.reason}`

/** Sends the fitter's results one by one, then the photos. */
export async function upload({ table }: Work): Promise<void> {
  if (networkType() === 'none') return toast('当前无网络，请打开网络进行上传')
  await alone({ text: ROWS }, async (reached) => {
    const rows = await sendRows(table === 'tb_task_hb' ? changes : removals, reached)
    const photos = rows.stop ? undefined : await sendPhotos(reached)
    const done = rows.taken || photos?.taken ? '已上传完毕' : '无数据上传!'
    toast(failure(rows, '条') || (photos && failure(photos, '张图片')) || done)
  })
}

/** One photo once more. */
export const sendAgain = (rowid: number) =>
  alone({ text: PHOTOS }, async (reached) => {
    const sent = await sendPhotos(reached, rowid)
    toast(sent?.left[0]?.reason || '上传成功')
  })

/** After a question, and only over a network that is worth it. */
async function afterAsking(content: string, work: (reached: Reached) => Promise<string>) {
  if (['none', '2g'].includes(networkType())) return toast('当前无网络或网络不佳,不适合上传数据')
  if (!(await confirm({ title: '提示', content }))) return
  await alone({ text: ROWS }, async (reached) => toast(await work(reached)))
}

export const uploadEveryonesChanges = () =>
  afterAsking('是否上传换表数据', async (reached) => {
    const rows = await sendRows(everyonesChanges, reached)
    return failure(rows, '条') || '换表数据已全部上传'
  })

export const uploadChangePhotos = () =>
  afterAsking('是否上传换表图片数据', async (reached) => {
    const photos = await sendPhotos(reached)
    return (photos && failure(photos, '张图片')) || '换表图片已全部上传'
  })
