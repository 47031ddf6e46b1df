import { identity, isOk, postMis } from '@/http/mis'
import { gcj02ToBd09 } from '@/platform/datum'
import { toast } from '@/platform/dialogs'
import { getLocation } from '@/platform/location'

export interface Track {
  stop(): void
}

const INTERVAL = 9000
const NOBODY = '100' // the track goes on after a logout

/** Tells the server every few seconds where the inspector of a task is. A point that fails is not sent again. */
export function startTrack(checkid: string): Track {
  const timer = setInterval(() => void sendPoint(checkid).catch(() => {}), INTERVAL)
  return { stop: () => clearInterval(timer) }
}

async function sendPoint(checkid: string): Promise<void> {
  const { longitude, latitude } = gcj02ToBd09(await getLocation({ type: 'gcj02', altitude: true }))
  const { appId, ltdNo, userNo } = identity()
  const reply = await postMis('meterService/checkGpsUpload', {
    appId,
    ltdNo: ltdNo || NOBODY,
    userNo: userNo || NOBODY,
    checkId: checkid,
    gpspoint: `${longitude},${latitude}`,
  })
  if (!isOk(reply) && reply.msg) toast(reply.msg)
}
