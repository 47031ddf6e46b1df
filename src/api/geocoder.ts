import { settings } from '@/config/settings'
import { absoluteUrl, send } from '@/platform/http'

interface GeocoderReply {
  /** 0 is success. */
  status?: number
  message?: string
  result?: { address?: string; formatted_addresses?: { recommend?: string } }
}

/** The address at a point. The map service is a stranger: it gets none of the login's headers. */
export async function addressAt(point: { longitude: number; latitude: number }): Promise<string> {
  const query = new URLSearchParams({
    location: `${point.latitude},${point.longitude}`,
    key: settings.geocoder.key,
  })
  const url = `${absoluteUrl(settings.geocoder.url)}ws/geocoder/v1/`
  const answer = await send({ url, method: 'GET', header: {}, query })
  const { status, message, result } = (answer.data ?? {}) as GeocoderReply
  if (answer.statusCode !== 200 || status !== 0) throw new Error(message || '获取地址失败')
  return result?.formatted_addresses?.recommend ?? result?.address ?? ''
}
