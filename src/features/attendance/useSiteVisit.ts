import { isRecord, parsed } from '@/common/json'
import { complain } from '@/common/problemText'
import { showTime } from '@/common/util'
import { toast, withLoading } from '@/platform/dialogs'
import { navigation, useReturn } from '@/platform/navigation'
import { storage, storedText } from '@/platform/storage'
import { noPosition, usePlace } from './usePlace'

const MOST_FIXES = 3
const PAUSE = 2000

/** The map page: it notes on the phone where the user was, and leads on to the clock-in. */
export function useSiteVisit() {
  const { place, locate, pick } = usePlace()
  const returned = useReturn()
  let fixes = 1

  async function locateAgain() {
    if (fixes >= MOST_FIXES) return toast('请稍后尝试！')
    fixes++
    await withLoading('获取中...', locate)
  }

  async function record() {
    const { fix, address } = place
    if (!fix) return noPosition()
    const { latitude, longitude } = fix
    const now = new Date()
    try {
      keep({ nowT: now, address, time: showTime(now), latitude, longitude, remarks: '' })
    } catch (error) {
      return complain(error)
    }
    await withLoading('打卡记录中...', () => new Promise((resolve) => setTimeout(resolve, PAUSE)))
    await returned()
    await navigation.open('/pages/data/Signin/Signin')
  }

  void locate()
  return { place, pick, locateAgain, record }
}

/** One JSON text holds the records of all visits, the oldest first. */
function keep(visit: object): void {
  const info = parsed(storedText('signInfo'))
  const earlier: unknown[] = isRecord(info) && Array.isArray(info.main) ? info.main : []
  storage.set('signInfo', JSON.stringify({ main: [...earlier, visit] }))
}
