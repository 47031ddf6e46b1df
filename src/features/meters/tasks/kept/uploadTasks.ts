import { shallowRef } from 'vue'
import { isPhotoOf, listPhotos, withoutLostPhotos } from '@/common/photos'
import { all, type Condition } from '@/common/sqllite_utils/condition'
import { awaitedWords, countLeft, isNetworkWeak, type Outbox, type Sent } from '@/engines/outbox'
import { photoOutbox, SENDING_PHOTOS } from '@/engines/photos'
import { oneAtATime } from '@/common/oneAtATime'
import { confirm, toast } from '@/platform/dialogs'
import { networkType } from '@/platform/network'
import { storedText } from '@/platform/storage'
import { changes, everyonesChanges, removals } from './taskOutboxes'
import type { Work } from './works'

interface Progress {
  text: string
  place?: number
  total?: number
}
type Reached = (now: Progress) => void

const { running, alone } = oneAtATime<Progress>()
/** The upload that runs, whichever page began it. */
export const runningTaskUpload = running
/** Photos that the last upload left behind, and why. */
export const photosLeft = shallowRef<Sent['left']>([])

/** While an upload is still at the results, their photos are to follow: none of them is left behind yet. */
export const photosToCome = shallowRef(false)

const ROWS = '正在上传中...'

const sendRows = (outbox: Outbox, reached: Reached) =>
  outbox.send(undefined, (place, total) => reached({ text: ROWS, place, total }))

/**
 * All but the photos of tasks that are a colleague's alone. The table of its task follows from a photo's `type`: HB is a
 * change, CB a removal.
 */
const own = (): Condition =>
  all(
    ...(['tb_task_hb', 'tb_task_cb'] as const).map((table) => ({
      sql: `type not like ? or coalesce((select max(coalesce(userNo, '') in ('', ?)) from "${table}"
        where ${isPhotoOf(table)}), 1)`,
      values: [table === 'tb_task_hb' ? 'HB%' : 'CB%', storedText('userno')],
    })),
  )

/** Photos of meter tasks. `others` stay behind as before. Gives nothing when none waits. */
async function sendPhotos(
  reached: Reached,
  which: Condition | string,
  others: Sent['left'] = [],
): Promise<Sent | undefined> {
  const waiting = await listPhotos({ sent: false, toSend: true, imgtypes: ['changejpg'] })
  if (!(await withoutLostPhotos(waiting)).length) return undefined
  const sent = await photoOutbox().send(all(`imgtype = 'changejpg'`, which), (place, total) =>
    reached({ text: SENDING_PHOTOS, place, total }),
  )
  photosLeft.value = [...others, ...sent.left]
  return sent
}

/** Sends the fitter's results one by one, then the photos. Gives what he hears. */
async function sendTasks({ table }: Work, reached: Reached): Promise<string> {
  const rows = await sendRows(table === 'tb_task_hb' ? changes : removals, reached)
  const photos = rows.stop ? undefined : await sendPhotos(reached, own())
  const done = rows.taken || photos?.taken ? '已上传完毕' : '无数据上传!'
  return countLeft(rows, '条') || (photos && countLeft(photos, '张图片')) || done
}

export async function uploadTasks(work: Work): Promise<void> {
  if (networkType() === 'none') return toast('当前无网络，请打开网络进行上传')
  await alone({ text: ROWS }, async (reached) => {
    photosToCome.value = true
    photosLeft.value = []
    toast(await sendTasks(work, reached).finally(() => (photosToCome.value = false)))
  })
}

/** One photo once more. */
export const sendPhotoAgain = (rowid: number) =>
  alone({ text: SENDING_PHOTOS }, async (reached) => {
    const others = photosLeft.value.filter((photo) => photo.rowid !== rowid)
    const sent = await sendPhotos(reached, { sql: 'rowid = ?', values: [rowid] }, others)
    const problem = sent && (sent.left[0]?.reason || awaitedWords(sent))
    if (problem) toast(problem, { icon: 'fail' })
    else toast('上传成功')
  })

/** After a question, and only over a network that is worth it. */
async function afterAsking(content: string, work: (reached: Reached) => Promise<string>) {
  if (isNetworkWeak()) return
  if (!(await confirm({ title: '提示', content }))) return
  await alone({ text: ROWS }, async (reached) => toast(await work(reached)))
}

export const uploadEveryonesChanges = () =>
  afterAsking('是否上传换表数据', async (reached) => {
    const rows = await sendRows(everyonesChanges, reached)
    return countLeft(rows, '条') || awaitedWords(rows) || '换表数据已全部上传'
  })

export const uploadChangePhotos = () =>
  afterAsking('是否上传换表图片数据', async (reached) => {
    const photos = await sendPhotos(reached, 'true')
    return (photos && countLeft(photos, '张图片')) || '换表图片已全部上传'
  })
