import { showTimeYMD, showTimeYMDHMS } from '@/common/util'
import { storage, storedText } from '@/platform/storage'

/** The private folder of photos with a watermark, each by its name. */
export const PHOTO_FOLDER = '_doc/Oskarel/image'
export const photoPath = (name: string): string => `${PHOTO_FOLDER}/${name}`

/** The folder of pictures that are kept as they were picked. Once sent, the user may clear them away. */
export const SAVED_FOLDER = '_doc/saved'
export const savedPath = (name: string): string => `${SAVED_FOLDER}/${name}`

/** The folder of the pictures that inspection apps ask for. */
export const INSPECTION_FOLDER = '_doc/supply'
export const inspectionPath = (name: string): string => `${INSPECTION_FOLDER}/${name}`

/** Ends of the paths of files that an open page may still need, though no record names them. */
const onPages = new Set<string>()
export const isOnPage = (path: string): boolean => [...onPages].some((end) => path.endsWith(end))
export const keepForPage = (path: string): void => void onPages.add(path)

/** A place for the picture that an inspection app asks for. */
export function newInspectionPath(): string {
  const path = inspectionPath(`${Date.now()}.jpg`)
  keepForPage(path)
  return path
}

/** The names given today, by which the servers know the photos: also those of deleted photos. */
const GIVEN = 'photoNames'

const nameAt = (owner: string | null, time: Date, extension: string) => {
  const named = owner === null ? '' : `${owner}-`
  return `${showTimeYMD(time)}/${storedText('userno')}-${named}${showTimeYMDHMS(time)}.${extension}`
}

let given: string[] = []

/**
 * A name that no file of this phone has had: "20240105/1001-3100456-20240105957.jpg". The time in it
 * is ambiguous and several pictures may come in one second, so it moves on until the name is free. Some pictures
 * have no owner in their names.
 */
export function newPhotoName(owner: string | null, now = new Date(), extension = 'jpg'): string {
  const today = showTimeYMD(now)
  // Another window of the app may have given names too.
  const known = new Set([...given, ...(storage.get<string[]>(GIVEN) ?? [])])
  const time = new Date(now)
  while (known.has(nameAt(owner, time, extension))) time.setSeconds(time.getSeconds() + 1)
  const name = nameAt(owner, time, extension)
  given = [...known, name].filter((each) => each.slice(0, 8) >= today)
  storage.remember(GIVEN, given)
  keepForPage(name)
  return name
}
