import { computed, shallowRef, watch } from 'vue'
import { isPhotoOf } from '@/common/photos'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { ownTasks, UNSENT } from '@/common/tasks'
import { doubtsOf, refusalOf } from '@/engines/outbox'
import { navigation, onPageShow } from '@/platform/navigation'
import { storage } from '@/platform/storage'
import { taskPage } from '../hub'
import { giveUpResult } from './giveUpResult'
import { photosToCome, photosLeft, runningTaskUpload, sendPhotoAgain } from './uploadTasks'
import type { KeptTask, Work } from './works'

const MAY_BE_THERE = '之前有一次上传结果不明，服务器可能已收到'

type Waiting = KeptTask & { rowid: number }
type Photo = Waiting & { ipath: string; slot: string; refusal: string | null }

const slots: Record<string, string> = {
  HB1: '拆表底度',
  HB2: '新表起度',
  HB3: '表柱',
  HB: '施工图片',
  CB1: '拆表底度',
  CB3: '表柱',
}

const about = ({ clientName, address, clientId, oldMeterNo }: KeptTask) => ({
  name: text(clientName),
  address: text(address),
  clientId: text(clientId),
  meterNo: text(oldMeterNo),
})

/** What is before an upload: results, and photos whose result has gone ahead or that the server refused. */
export function useWaiting({ table, workType }: Work) {
  const tasks = shallowRef<Waiting[]>([])
  const photos = shallowRef<Photo[]>([])
  const sent = shallowRef<number>()
  /** Tells which results the server may have from a try without an answer. It refuses the next try, then. */
  let mayBeThere = doubtsOf(table).current()

  async function load() {
    // While an upload runs, each row on its way would count among them.
    if (!runningTaskUpload.value) mayBeThere = doubtsOf(table).current()
    const own = ownTasks(table)
    const select = <Row>(sql: string) => selectSql<Row>(sql, 'smartphone', own.values)
    const isBehind = photosToCome.value ? 'false' : `"${table}".isupload is 1`
    const waits = `photo.isupload is not '1' and ${isPhotoOf(table, 'photo')}`
    tasks.value = await select(
      `select rowid, * from "${table}" where ${UNSENT} and ${own.sql} order by rowid`,
    )
    photos.value = await select(
      `select "${table}".*, photo.rowid, photo.ipath, photo.type slot, photo.refusal
        from "${table}" join pht_record photo on ${waits}
        where finished is 1 and (${isBehind} or photo.refusal is not null)
          and "${table}".rowid in (select rowid from "${table}" where ${own.sql})`,
    )
    const [{ n }] = await select<{ n: number }>(
      `select count(*) n from "${table}" where isupload is 1 and ${own.sql}
        and not exists (select 1 from pht_record photo where ${waits})`,
    )
    sent.value = n
  }
  onPageShow(load)
  watch(runningTaskUpload, load)

  function open(task: Waiting) {
    const { page, query, hands } = taskPage(workType, task)
    storage.set('user', hands.user)
    void navigation.open(page, query)
  }

  async function abandon(task: Waiting) {
    if (await giveUpResult(table, task)) await load()
  }

  function reasonOf(task: Waiting): string {
    const reason = refusalOf(task)
    const isInDoubt = mayBeThere({ rowid: task.rowid, name: task.clientId })
    return reason && isInDoubt ? `${reason}（${MAY_BE_THERE}）` : reason
  }

  const results = computed(() =>
    tasks.value.map((task) => ({
      key: `task ${task.rowid}`,
      ...about(task),
      reason: reasonOf(task),
      remedy: '修改',
      canGiveUp: true,
      run: () => open(task),
      giveUp: () => abandon(task),
    })),
  )
  const lonePhotos = computed(() =>
    photos.value.map((photo) => ({
      key: `photo ${photo.rowid}`,
      ...about(photo),
      about: slots[photo.slot],
      photo: photo.ipath,
      reason:
        text(photo.refusal) ||
        photosLeft.value.find(({ rowid }) => rowid === photo.rowid)?.reason ||
        '照片未上传',
      remedy: '重新上传',
      canGiveUp: false,
      run: () => sendPhotoAgain(photo.rowid),
      giveUp: () => {},
    })),
  )
  const refused = computed(() => results.value.filter(({ reason }) => reason))
  const waiting = computed(() => results.value.filter(({ reason }) => !reason))

  return {
    /** What someone has to see to comes first. */
    rows: computed(() => [...refused.value, ...lonePhotos.value, ...waiting.value]),
    counts: computed(
      () =>
        sent.value !== undefined && {
          sent: sent.value,
          waiting: waiting.value.length,
          failed: refused.value.length + lonePhotos.value.length,
        },
    ),
  }
}
