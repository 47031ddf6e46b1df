import { computed, shallowRef, watch } from 'vue'
import { isPhotoOf } from '@/common/photos'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { UNSENT } from '@/common/tasks'
import { navigation, onPageShow } from '@/platform/navigation'
import { storage, storedText } from '@/platform/storage'
import { taskPage } from '../hub'
import { photosLeft, runningUpload, sendAgain } from './upload'
import type { KeptTask, Work } from './works'

type Waiting = KeptTask & { rowid: number }
type Photo = Waiting & { ipath: string; place: string }

const places: Record<string, string> = {
  ...{ HB1: '拆表底度', HB2: '新表起度', HB3: '表柱', HB: '施工图片' },
  ...{ CB1: '拆表底度', CB3: '表柱' },
}

const about = ({ clientName, address, clientId, oldMeterNo }: KeptTask) => ({
  name: text(clientName),
  address: text(address),
  clientId: text(clientId),
  meterNo: text(oldMeterNo),
})

/** What is before an upload: results, and photos that didn't get through the last time. */
export function useWaiting({ table, workType, refusal }: Work) {
  const tasks = shallowRef<Waiting[]>([])
  const photos = shallowRef<Photo[]>([])
  const sent = shallowRef<number>()

  async function load() {
    const select = <Row>(sql: string, ...values: string[]) =>
      selectSql<Row>(sql, 'smartphone', [storedText('userno'), ...values])
    tasks.value = await select(
      `select rowid, * from "${table}" where ${UNSENT} and userNo is ? order by rowid`,
    )
    photos.value = await select(
      `select "${table}".*, photo.rowid, photo.ipath, photo.type place
        from pht_record photo join "${table}" on ${isPhotoOf(table, 'photo')}
        where userNo is ? and photo.rowid in (select value from json_each(?))
          and photo.isupload is not '1'`,
      JSON.stringify(photosLeft.value.map(({ rowid }) => rowid)),
    )
    const [{ n }] = await select<{ n: number }>(
      `select count(*) n from "${table}" where isupload is 1 and userNo is ?`,
    )
    sent.value = n
  }
  onPageShow(load)
  watch(runningUpload, load)

  function open(task: Waiting) {
    const { page, query, hands } = taskPage(workType, task)
    storage.set('user', hands.user)
    void navigation.open(page, query)
  }

  const results = computed(() =>
    tasks.value.map((task) => ({
      key: `task ${task.rowid}`,
      ...about(task),
      reason: refusal(task),
      remedy: '修改',
      run: () => open(task),
    })),
  )
  const failedPhotos = computed(() =>
    photos.value.map((photo) => ({
      key: `photo ${photo.rowid}`,
      ...about(photo),
      about: places[photo.place],
      photo: photo.ipath,
      reason: photosLeft.value.find(({ rowid }) => rowid === photo.rowid)?.reason,
      remedy: '重新上传',
      run: () => sendAgain(photo.rowid),
    })),
  )
  const refused = computed(() => results.value.filter(({ reason }) => reason))
  const waiting = computed(() => results.value.filter(({ reason }) => !reason))

  return {
    /** What someone has to see to comes first. */
    rows: computed(() => [...refused.value, ...failedPhotos.value, ...waiting.value]),
    counts: computed(
      () =>
        sent.value !== undefined && {
          sent: sent.value,
          waiting: waiting.value.length,
          failed: refused.value.length + failedPhotos.value.length,
        },
    ),
  }
}
