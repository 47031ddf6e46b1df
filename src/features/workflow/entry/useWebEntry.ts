import { settings } from '@/config/settings'
import { thisArea } from '@/config/thisArea'
import type { List } from '@/engines/lists'
import { messenger } from '@/platform/messenger'
import { onPageShow } from '@/platform/navigation'
import { downloadForLists } from './entryDownload'
import { identify, type Road } from './identify'

async function nameInMessenger(): Promise<void> {
  await messenger.load(settings.messengerUrl)
  messenger.ready(() => messenger.setTitle('首页'))
}

/** A work list that its address opens: it is loaded once it is known whose bills are to be shown. */
export function useWebEntry<Row, Name extends string>(
  list: List<Row, Name>,
  road: Road | undefined,
): List<Row, Name> {
  const entered = road
    ? identify(road).then((named) => named && void downloadForLists())
    : Promise.resolve()
  entered.catch(() => {}) // the list tells

  if (thisArea.ddlogin) onPageShow(nameInMessenger)

  const { load, counts } = list
  return {
    ...list,
    load: async (ask) => {
      await entered
      return load(ask)
    },
    ...(counts && { counts: (rows) => entered.then(() => counts(rows)) }),
  }
}
