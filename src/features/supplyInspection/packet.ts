/*
 * Reads the stored form of an inspection and finds the photos in it that still have to come from
 * the phone, and whether one of their files is gone. Both what counts as a photo list and what
 * counts as local are told from localUrl alone.
 */
import { text } from '@/common/stored'
import { files } from '@/platform/files'

/** A field of the inspection form; only photo lists are looked into. */
export interface PacketField {
  value?: unknown
}

export interface PacketPhoto {
  localUrl: string
  ossId?: string
  time?: string
  gps?: string
}

/**
 * Throws when the text isn't JSON, and the functions below that use it fail with it.
 */
export const fieldsOf = (datapacket: unknown) => JSON.parse(text(datapacket)) as PacketField[]

export function isPhotoList(value: unknown): value is PacketPhoto[] {
  // Only the first element is looked at. An empty array is no photo list, nor is [{ ossId: 'a' }],
  // which holds a record of the platform.
  return Array.isArray(value) && Boolean((value[0] as PacketPhoto | undefined)?.localUrl)
}

export const isOnPhone = ({ localUrl }: PacketPhoto) => text(localUrl).includes('_doc')

export const localPhotosIn = (datapacket: unknown): PacketPhoto[] =>
  fieldsOf(datapacket).flatMap(({ value }) => (isPhotoList(value) ? value.filter(isOnPhone) : []))

export async function lacksPhoto(datapacket: unknown): Promise<boolean> {
  // A packet without local photos gives an empty list here, and so lacks none.
  const there = localPhotosIn(datapacket).map(({ localUrl }) => files.exists(localUrl))
  return (await Promise.all(there)).includes(false)
}
