import { computed, onUnmounted, ref, shallowRef } from 'vue'
import { checkWork } from '@/api/attendance'
import { complain } from '@/common/problemText'
import { formateDate, showTime, showTimeYMD1 } from '@/common/util'
import { attempt } from '@/http/attempt'
import { accepted } from '@/http/mis'
import { decide, toast, withLoading } from '@/platform/dialogs'
import { onPageShow } from '@/platform/navigation'
import { storage, storedText } from '@/platform/storage'
import { lostTap, rememberLost } from './lostTap'
import { noPosition, usePlace } from './usePlace'
import { keepRecord, recordsOf, workDay, type SignType, type Tap, type WorkDay } from './workDay'

/** So many ms after a tap the user can't clock again, even if he leaves the page or closes the app meanwhile. */
const LOCK = 30_000
const KEY = 'lastClockInTap'
/** A full phone knows it only until the app is closed. */
let lastTap = storage.get<{ userno: string; at: number }>(KEY)

function noteTap(tap?: typeof lastTap) {
  lastTap = tap
  storage.remember(KEY, tap)
}
const lock = (userno: string) => noteTap({ userno, at: Date.now() })
const unlock = () => noteTap()
/** A phone's clock that is put back must not hold him up until it is that late again. */
const isLocked = (userno: string) =>
  lastTap?.userno === userno && Math.abs(Date.now() - lastTap.at) < LOCK

/** Nobody clocks out so soon after he has clocked in: a tap then is one too many. */
const HALF_DAY = 4 * 3_600_000
const isRecent = ({ record }: Tap) => record.time > showTime(new Date(Date.now() - HALF_DAY))

const doubtOf = ({ signType, record }: Tap) => ({
  title: '提示',
  content: `${record.time.slice(11, 16)}的${signType}结果不明，可能已成功。是否按已${signType}处理？`,
  confirmText: '是',
  cancelText: `重新${signType}`,
})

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
    const userno = storedText('userno')
    if (isLocked(userno)) return toast('30秒内请勿重复操作')
    lock(userno)
    const { next: signType } = await readDay()
    if (!signType) return
    const lost = lostTap(userno, signType)
    if (!lost) return send(signType)
    const hasArrived = await decide(doubtOf(lost))
    if (hasArrived === false) return send(signType, lost)
    unlock() // nothing goes out
    if (!hasArrived) return
    if (isRecent(lost)) lock(userno) // the same key now clocks out
    await keep(lost, `已按${signType}处理`)
  }

  /** `lost` is an earlier try without an answer. If this one is refused, that one may still have arrived. */
  async function send(signType: SignType, lost?: Tap) {
    const { fix, address, recommend } = place
    if (!fix) return noPosition()
    const userno = storedText('userno')
    lock(userno)
    const { latitude, longitude } = fix
    const now = new Date()
    const gpspoint = `${latitude},${longitude}`
    const tap = { signType, record: { time: showTime(now), address, gpspoint, userno, remark: '' } }
    const request = {
      address: recommend,
      checkWorkDate: checkWorkDate.value,
      clockTime: formateDate(now, 'h:min:s'),
      latitude,
      longitude,
      equipmentId: '', // a browser tells no advertising id
      signType,
    }
    const clock = () => withLoading('打卡记录中...', () => accepted(checkWork(request)))
    const note = (mayHaveArrived: boolean) => rememberLost(userno, mayHaveArrived ? tap : lost)
    try {
      await attempt(clock, note)
    } catch (error) {
      return complain(error)
    }
    await keep(tap, '打卡成功')
  }

  async function keep(tap: Tap, done: string) {
    try {
      await keepRecord(tap)
      rememberLost(tap.record.userno)
      toast(done, { icon: 'success' })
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
