import { computed, ref, shallowRef } from 'vue'
import { selectMeterInfoStaging, updateMeterInfoStaging, type Meter } from '@/api/warehouse'
import { chooseFrom } from '@/common/chooseFrom'
import { draftOf } from '@/common/drafts'
import { complain } from '@/common/problemText'
import { text } from '@/common/stored'
import { useChosen } from '@/engines/lists'
import { useRecord } from '@/engines/records'
import { toast, withLoading } from '@/platform/dialogs'
import { CALIBERS_CORRECTED } from '../meters/useMeters'
import { events } from '@/platform/events'
import { navigation, useReturn } from '@/platform/navigation'
import { options } from './booking'
import { sides } from './sides'
import { STOCK_IN } from './stockIn'

/** Meters of these calibers look alike: one is put right only by another of its group. */
const GROUPS = [
  ['50', '65'],
  ['100', '125'],
  ['250', '300', '400', '500', '600'],
]

/** Calibers of staged meters that were read wrongly, put right one by one or for many at once. */
export function useCorrections() {
  const meters = shallowRef<Meter[]>([])
  const record = useRecord(async () => (meters.value = await selectMeterInfoStaging()))
  const choosing = ref(false)
  const saving = ref(false)
  const returned = useReturn()
  const chosen = useChosen(() => meters.value, { id: ({ meterNo }) => meterNo })

  /** Lets the user choose a caliber, of these codes if any are given. */
  async function correct(which: (meter: Meter) => boolean, offered?: readonly string[]) {
    const all = await withLoading('加载中...', () => options('meterCaliberConvert'))
    const calibers = all.filter(({ value }) => offered?.includes(value) ?? true)
    if (!calibers.length) {
      toast('暂无可选口径')
      return false
    }
    const caliber = await chooseFrom(calibers, ({ text }) => text, '水表口径')
    if (!caliber) return false
    const now = { caliber: caliber.value, caliberText: caliber.text }
    meters.value = meters.value.map((meter) => (which(meter) ? { ...meter, ...now } : meter))
    return true
  }

  const tell = (error: unknown) => complain(error)
  return {
    record,
    meters,
    choosing,
    chosen,
    saving,
    isMarked: computed(() => (choosing.value ? chosen.has : undefined)),

    turnChoosing(): void {
      chosen.clear()
      choosing.value = !choosing.value
    },

    async tap(meter: Meter): Promise<void> {
      if (choosing.value) return chosen.turn(meter)
      const group = GROUPS.find((calibers) => calibers.includes(text(meter.caliber)))
      await correct(({ meterNo }) => meterNo === meter.meterNo, group).catch(tell)
    },

    async correctChosen(): Promise<void> {
      if (!chosen.rows.value.length) return toast('请选择要修改的水表！')
      const numbers = chosen.rows.value.map(({ meterNo }) => meterNo)
      const done = await correct(({ meterNo }) => numbers.includes(meterNo)).catch(tell)
      if (!done) return
      choosing.value = false
      chosen.clear()
    },

    async save(): Promise<void> {
      if (saving.value || !meters.value.length) return
      saving.value = true
      try {
        await updateMeterInfoStaging(
          meters.value.map((meter) => ({ ...meter, oldMeterNo: meter.meterNo })),
        )
        // Both drafts still have the wrong calibers.
        for (const id of Object.values(STOCK_IN)) draftOf(id).drop()
        events.emit(CALIBERS_CORRECTED, meters.value)
        toast('修改成功')
        await returned()
        await navigation.open(sides[1].form, { editor: '1' })
      } catch (error) {
        tell(error)
      } finally {
        saving.value = false
      }
    },
  }
}
