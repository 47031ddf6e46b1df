import { shallowRef, watch } from 'vue'
import { countPhotos, type PhotoCounts } from '@/common/photos'
import { tasksEdition } from '../edition'
import { thisArea } from '@/config/thisArea'
import { onPageShow } from '@/platform/navigation'
import {
  countTasks,
  dueThisMonth,
  usageOfBooks,
  type BookUsage,
  type TaskCounts,
} from './taskCounts'
import { runningPhotos, runningUpload } from './runningUpload'

/** The counts that the utility shows on its upload page. They follow an upload while it runs. */
export function useUploadCounts() {
  const readings = shallowRef<TaskCounts>()
  const reviews = shallowRef<TaskCounts>()
  const rereads = shallowRef<TaskCounts>()
  const photos = shallowRef<PhotoCounts>()
  const books = shallowRef<BookUsage[]>()
  const due = shallowRef<number>()

  async function countResults() {
    readings.value = await countTasks('tb_task')
    if (thisArea.showTemplate) reviews.value = await countTasks('tb_task_fh')
    if (thisArea.showAding) rereads.value = await countTasks('tb_task_fc')
    if (tasksEdition.usageByBook) books.value = await usageOfBooks()
  }
  const countAllPhotos = async () => void (photos.value = await countPhotos())

  onPageShow(() => {
    void countResults()
    void countAllPhotos()
  })
  watch(runningUpload, countResults)
  watch(runningPhotos, countAllPhotos)
  if (tasksEdition.monthlyTotal) void dueThisMonth().then((count) => (due.value = count))

  return { countResults, countAllPhotos, readings, reviews, rereads, photos, books, due }
}
