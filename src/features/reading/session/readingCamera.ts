import { atMost } from '@/common/atMost'
import { flag } from '@/common/stored'
import { taskKey } from '@/common/tasks'
import { refusalOf } from '@/engines/outbox'
import type { OpenPage } from './openPage'
import { isColleagues } from './colleagues'
import type { TaskRow } from '../row'
import type { TakenPhoto } from '../phone/services'
import { photosOnRecord } from '../phone/storedRows'

/** What takes no longer needs no loading sign. */
const UNNOTICED = 300
/** A photo that isn't there by then joins the saved reading. */
const LONGEST_WAIT = 10_000

/** What the phone's camera does for the customer on screen. */
export class ReadingCamera {
  /** The reader is at the camera and will come back to the same customer. */
  inUse = false
  private keeping: Promise<unknown> = Promise.resolve()

  constructor(
    private readonly page: OpenPage,
    /** Types a reading that was taken off a photo. */
    private readonly type: (reading: string) => void,
  ) {}

  async showCamera(): Promise<void> {
    const { state, services, table, fixAge } = this.page
    const { photo } = this.page.profile
    const { item } = state
    if (!item || isColleagues(this.page, item)) return
    const waits = flag(item.finished) && !flag(item.isupload)
    // Without a photo the reading couldn't be sent either, and one that the server refuses can be taken anew.
    if (
      photo.notWhileWaiting &&
      waits &&
      (await photosOnRecord(table, item)).some((taken) => taken.own && !refusalOf(taken))
    ) {
      return services.screen.toast({ text: photo.notWhileWaiting })
    }
    const taken = await this.use(() => services.photos.take(table, item, photo, fixAge))
    if (!taken) return
    const noted = this.note(item, taken)
    this.keeping = Promise.allSettled([this.keeping, noted])
    if (!(await noted)) return
    // Another photo of a saved reading doesn't correct it.
    if (photo.readBy && services.setting(photo.readBy) && !flag(item.finished)) {
      await this.takeReading(item, services.photos.readLast(table, item))
    }
  }

  private async note(row: TaskRow, { kept }: TakenPhoto): Promise<boolean> {
    const { state, table } = this.page
    const isKept = await kept
    // The reader may have walked on while the picture was being made, or a download has brought the task in a new row.
    if (!isKept || !state.item || taskKey(table, state.item) !== taskKey(table, row)) return false
    state.isphotoflag = true
    return true
  }

  /** Settles once the photos are on record: a check that demands one would miss them before. */
  async settled(): Promise<void> {
    const settled = this.keeping.then(() => true)
    if (await atMost(UNNOTICED, settled)) return
    const loading = this.page.services.screen.loading('图片保存中...')
    await atMost(LONGEST_WAIT, settled).finally(() => loading.close())
  }

  /** The photo of this visit was deleted: where one is demanded, it is again. */
  forgetPhoto(): void {
    this.page.state.isphotoflag = false
  }

  /** Takes the reading off a photo of the dial. */
  async scanMeter(): Promise<void> {
    const { state, services, table } = this.page
    const { item } = state
    if (!item || isColleagues(this.page, item)) return
    await this.takeReading(
      item,
      this.use(() => services.photos.recognise(table, item, this.page.profile.photo)),
    )
  }

  /** What the reader types while the photo is being read counts more. */
  private async takeReading(item: TaskRow, read: Promise<number | undefined>): Promise<void> {
    const { state, services } = this.page
    const typed = state.thisTO
    const reading = await read
    // Whoever has left the page may have typed or saved another one since.
    await services.screen.here()
    const waits = state.item?.rowid === item.rowid && state.thisTO === typed
    if (reading !== undefined && waits) this.type(String(reading))
  }

  private use<T>(work: () => Promise<T>): Promise<T> {
    this.inUse = true
    return work().finally(() => (this.inUse = false))
  }
}
