import { DAMAGED_FOLDER } from '@/common/photos'
import { database } from '@/platform/database'
import { restart } from '@/platform/device'
import { files } from '@/platform/files'
import { storage } from '@/platform/storage'
import { FIRST_DOWNLOAD } from './lostTasks'

/** Puts a database that can't be read aside, whole, and begins with an empty one. */
export async function startAnew(): Promise<void> {
  await files.save(
    `${DAMAGED_FOLDER}/smartphone-${Date.now()}.db`,
    new Blob([await database.copy()]),
  )
  await database.remove()
  storage.remove(FIRST_DOWNLOAD) // the reader knows that his tasks are gone
  await restart()
}
