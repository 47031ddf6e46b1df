import { reactive } from 'vue'
import { identity, isOk, postMis } from '@/http/mis'
import { gcj02ToBd09 } from '@/platform/datum'
import { toast } from '@/platform/dialogs'
import { getLocation } from '@/platform/location'
import { storedText } from '@/platform/storage'
import { keepScreenOn } from '@/platform/wakeLock'

export interface Track {
  /** The inspection that it belongs to. */
  checkid: string
  /** The last point didn't get through. */
  interrupted: boolean
  stop(): void
}

const INTERVAL = 9000
const NOBODY = '100' // the track goes on after a logout

/** Tells the server every few seconds where the inspector of a task is. A point that fails is not sent again. */
export function startTrack(checkid: string): Track {
  const letScreenGo = keepScreenOn() // with the screen off the browser stops timers
  const track = reactive({ checkid, interrupted: false, stop })
  const inspector = storedText('userno')
  const timer = setInterval(async () => {
    // While a colleague has the phone, it isn't where the inspector is.
    if (!['', inspector].includes(storedText('userno'))) return
    track.interrupted = !(await sendPoint(checkid).catch(() => false))
  }, INTERVAL)

  function stop() {
    clearInterval(timer)
    letScreenGo()
  }
  return track
}

/** True when the server has it. */
async function sendPoint(checkid: string): Promise<boolean> {
  const { longitude, latitude } = gcj02ToBd09(await getLocation({ type: 'gcj02', altitude: true }))
  const { appId, ltdNo, userNo } = identity()
  const point = {
    appId,
    ltdNo: ltdNo || NOBODY,
    userNo: userNo || NOBODY,
    checkId: checkid,
    gpspoint: `${longitude},${latitude}`,
  }
  const reply = await postMis('meterService/checkGpsUpload', point, 'json', { unasked: true })
  if (!isOk(reply) && reply.msg) toast(reply.msg)
  return isOk(reply)
}
