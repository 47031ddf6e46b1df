import type { ListRow, Opening } from '@/engines/lists'
import { bookScreen, type ReadingTable } from '@/features/reading'
import { navigation } from '@/platform/navigation'
import { rereads, reviews, screenAgain } from './again'

const screens: Record<ReadingTable, (row: ListRow) => Opening> = {
  tb_task: (row) => bookScreen(['全部'])(row, 0),
  tb_task_fh: screenAgain(reviews),
  tb_task_fc: screenAgain(rereads),
}

/** Opens a task where it is read, whatever book it stands in, or on the page where the reader has begun it. */
export async function openReading(
  table: ReadingTable,
  row: ListRow,
  begunOn?: string,
): Promise<void> {
  const { page, query } = screens[table](row)
  await navigation.open(begunOn ?? page, query)
}
