import { settings } from '@/config/settings'
import { absoluteUrl, send } from '@/platform/http'

/** `status` 0 is success. */
type Answer<T> = T & { status?: number; message?: string }

interface Point {
  longitude: number
  latitude: number
}

export interface FoundPlace {
  title: string
  address?: string
  /** GCJ-02 */
  location: { lng: number; lat: number }
}

export type AddressAnswer = Answer<{
  result?: { address?: string; formatted_addresses?: { recommend?: string } }
}>

export type PlacesAnswer = Answer<{ data?: FoundPlace[] }>

export interface Address {
  /** From the province down. */
  address: string
  /** The short one that a person would give. */
  recommend: string
}

/** The address at a GCJ-02 point. */
export async function addressAt(point: Point): Promise<Address> {
  const location = `${point.latitude},${point.longitude}`
  const { result } = await ask<AddressAnswer>('ws/geocoder/v1/', { location }, '获取地址失败')
  return {
    address: result?.address ?? '',
    recommend: result?.formatted_addresses?.recommend ?? '',
  }
}

/** Places whose name or address holds the words, those near the GCJ-02 point first. */
export async function findPlaces(keyword: string, near: Point): Promise<FoundPlace[]> {
  const location = `${near.latitude},${near.longitude}`
  const path = 'ws/place/v1/suggestion/'
  const { data } = await ask<PlacesAnswer>(path, { keyword, location }, '查找地点失败')
  return data ?? []
}

/** The map service is a stranger: it gets none of the login's headers. */
async function ask<Reply extends Answer<unknown>>(
  path: string,
  fields: object,
  failed: string,
): Promise<Reply> {
  const { url, key } = settings.geocoder
  const query = new URLSearchParams({ ...fields, key })
  const answer = await send({ url: absoluteUrl(url) + path, method: 'GET', header: {}, query })
  const reply = (answer.data ?? {}) as Reply
  if (answer.statusCode !== 200 || reply.status !== 0) throw new Error(reply.message || failed)
  return reply
}
