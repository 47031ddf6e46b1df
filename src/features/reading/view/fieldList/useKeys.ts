import { ref, type Ref } from 'vue'
import { chooseFrom } from '@/common/chooseFrom'
import { storage, storedText } from '@/platform/storage'
import type { ActionName } from '../../parts/readingMenu'
import type { ReadingSession } from '../../session'
import type { ReadingActions } from '../../actions/readingActions'

const colours = [
  { name: '默认蓝', value: 'rgba(15,174,255, 0.5)' },
  { name: '暗淡灰', value: 'rgba(105,105,105, 0.5)' },
  { name: '兰花紫', value: 'rgba(218,112,214, 0.5)' },
  { name: '深青色', value: 'rgba(0,139,139, 0.5)' },
]

/** How the reader has set up the screen. The colour lasts; the rest begins anew with every visit. */
export function useKeys({ profile, services }: ReadingSession) {
  const keypad = ref(Boolean(profile.entry.ownKeypad || services.setting('showK')))
  const colour = ref(storedText('kc'))
  const details = ref(false)
  const sound = ref(false)
  storage.set('guanbi', false)

  const switches: Partial<Record<ActionName, Ref<boolean>>> = {
    keyboaguanbi: sound,
    detailsguanbi: details,
  }

  const actions = {
    async setColor() {
      const chosen = await chooseFrom(colours, ({ name }) => name, '键盘颜色')
      if (!chosen) return
      colour.value = chosen.value
      storage.set('kc', colour.value)
      keypad.value = true
    },
    keyboaguanbi() {
      sound.value = !sound.value
      storage.set('guanbi', sound.value)
    },
    detailsguanbi() {
      details.value = !details.value
    },
  } satisfies ReadingActions

  return { keypad, colour, details, actions, isOn: (does: ActionName) => switches[does]?.value }
}
