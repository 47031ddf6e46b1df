import { computed, onUnmounted, ref, shallowRef } from 'vue'
import { checkWork } from '@/api/attendance'
import { agreed } from '@/common/agreed'
import { insertSql } from '@/common/sqllite_utils/sqlutil'
import { formateDate, showTime, showTimeYMD1 } from '@/common/util'
import { toast } from '@/platform/dialogs'
import { onPageShow } from '@/platform/navigation'
import { storedText } from '@/platform/storage'
import { noPosition, usePlace } from './usePlace'
import { recordsOf, workDay, type WorkDay } from './workDay'

/** An answer may take long, and the user may leave the page and return meanwhile. */
const LOCK = 30_000
let lockedUntil = 0

/** The clock-in page: the day's two records, and the button for the next one. */
export function useClockIn() {
  const { place, locate, pick } = usePlace()
  const now = ref(new Date())
  const clock = computed(() => formateDate(now.value, 'h:min:s'))
  const chosenDate = ref('')
  /** The day that the server notes: today, unless the user chose another. The phone's own record keeps the real time. */
  const checkWorkDate = computed({
    get: () => chosenDate.value || showTimeYMD1(now.value),
    set: (date) => (chosenDate.value = date),
  })
  const day = shallowRef<WorkDay>({})

  const readDay = async () => (day.value = workDay(await recordsOf(showTimeYMD1())))

  async function clockIn() {
    if (performance.now() < lockedUntil) return toast('30秒内请勿重复操作')
    lockedUntil = performance.now() + LOCK
    const { fix, address, recommend } = place
    if (!fix) return noPosition()
    const tapped = new Date()
    const { next: signType } = await readDay()
    if (!signType) return

    const { latitude, longitude } = fix
    const reply = await agreed(
      checkWork({
        address: recommend,
        checkWorkDate: checkWorkDate.value,
        clockTime: formateDate(tapped, 'h:min:s'),
        latitude,
        longitude,
        equipmentId: '', // a browser tells no advertising id
        signType,
      }),
      '打卡记录中...',
    )
    if (!reply) return
    const record = {
      time: showTime(tapped),
      address,
      gpspoint: `${latitude},${longitude}`,
      userno: storedText('userno'),
      remark: '',
    }
    try {
      await insertSql('Signin', Object.keys(record).join(','), [record])
      toast('打卡成功', { icon: 'success' })
    } catch {
      toast('已打卡，但记录未能保存到手机')
    }
    await readDay()
  }

  const ticking = setInterval(() => (now.value = new Date()), 1000)
  onUnmounted(() => clearInterval(ticking))
  // The page may have been left open at home, or since yesterday.
  onPageShow(() => {
    void readDay()
    void locate()
  })

  return { place, pick, clock, checkWorkDate, day, clockIn }
}
