import { computed, ref } from 'vue'
import {
  getCopyUserList,
  installUser,
  type CopyUser,
  type PositionReading,
} from '@/api/positionCheck'
import { agreed } from '@/common/agreed'
import { listFrom, text } from '@/common/stored'
import { toast } from '@/platform/dialogs'
import { onPageShow } from '@/platform/navigation'
import { storedText } from '@/platform/storage'

const on = { checked: 'true', insState: 0 } as const
const off = { checked: false, insState: 1 } as const
const untouched = { checked: false, insState: 0, show: 0 } as const

/** The readers whose position the server checks, switched by their supervisor. */
export function useReaderSwitches() {
  const readers = ref<PositionReading[]>([])
  /** The server didn't tell who they are. */
  const missing = ref(false)
  const loaded = ref(false)
  const sought = ref('')
  const allOn = computed(
    () => !!readers.value.length && readers.value.every(({ checked }) => checked === 'true'),
  )

  const shown = computed(() =>
    readers.value.filter(({ username, loginname }) =>
      [username, loginname].some((name) => text(name).includes(sought.value)),
    ),
  )

  async function load() {
    const reply = await agreed(getCopyUserList(), '数据加载中...')
    missing.value = !reply && !readers.value.length
    if (!reply) return
    loaded.value = true
    const operator = storedText('userNumber')
    readers.value = listFrom<CopyUser>(reply.data).map((reader) => ({
      ...reader,
      userNo: reader.userno,
      operator,
      checked: 0,
      insState: 0,
      show: 0,
    }))
  }
  onPageShow(load)

  return {
    readers,
    sought,
    shown,
    missing,
    loaded,
    allOn,
    load,

    /** One reader at a time: the others are put back. */
    flip(tapped: PositionReading) {
      const now = tapped.checked === 'true' ? off : on
      for (const reader of readers.value) Object.assign(reader, untouched)
      Object.assign(tapped, now, { show: 1 })
    },

    /** Every reader, also those that the search hides. */
    flipAll() {
      const now = allOn.value ? off : on
      for (const reader of readers.value) Object.assign(reader, now, { show: 1 })
    },

    async submit() {
      const touched = readers.value.filter(({ show }) => show === 1)
      const reply = await agreed(installUser(touched), '请稍等...')
      if (reply) toast(text(reply.msg), { duration: 1500 })
    },
  }
}
