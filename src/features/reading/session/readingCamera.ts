import { atMost } from '@/common/atMost'
import { flag } from '@/common/stored'
import { refusalOf } from '@/engines/outbox'
import type { OpenPage } from './openPage'
import type { OpenTask } from './openTask'
import { tellIfColleagues } from './colleagues'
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

  constructor(private readonly page: OpenPage) {}

  async showCamera(): Promise<void> {
    const { task, services, table } = this.page
    const { photo } = this.page.profile
    if (!task || tellIfColleagues(this.page, task.state.item)) return
    const { item } = task.state
    const waits = flag(item.finished) && !flag(item.isupload)
    // Where no photo is taken between save and upload, the first one still can be, and one in place of a refused one.
    if (
      photo.notWhileWaiting &&
      waits &&
      (await photosOnRecord(table, item)).some((taken) => taken.own && !refusalOf(taken))
    ) {
      return services.screen.toast({ text: photo.notWhileWaiting })
    }
    const taken = await this.use(() => services.photos.take(table, item, photo, task.fixAge))
    if (!taken) return
    this.keeping = Promise.allSettled([this.keeping, taken.kept])
    // A download may have brought next month's task meanwhile.
    if (!(await taken.kept) || !task.is(item)) return
    task.state.isphotoflag = true
    // Another photo of a saved reading doesn't correct it, nor does one that follows a typed figure.
    const { thisTO, isGiven, cameBack, isOnScreen } = task.state
    const isOpen = !flag(item.finished) && (!thisTO || (isGiven && !cameBack))
    if (photo.readBy && services.setting(photo.readBy) && isOpen && isOnScreen) {
      await this.takeReading(task, services.photos.readLast(table, item))
    }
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
    const { task } = this.page
    if (task) task.state.isphotoflag = false
  }

  /** Takes the reading off a photo of the dial. */
  async scanMeter(): Promise<void> {
    const { task, services, table, profile } = this.page
    if (!task || tellIfColleagues(this.page, task.state.item)) return
    const read = () => services.photos.recognise(table, task.state.item, profile.photo)
    await this.takeReading(task, this.use(read))
  }

  /** What the reader types while the photo is being read counts more. */
  private async takeReading(task: OpenTask, read: Promise<number | undefined>): Promise<void> {
    const typed = task.state.thisTO
    const reading = await read
    // Whoever has left the page may have typed or saved another one since.
    await this.page.services.screen.here()
    if (reading === undefined || task.state.thisTO !== typed) return
    task.entry.checkNumber(String(reading))
    // Who sees that it's wrong types the right one.
    task.state.isGiven = true
  }

  private use<T>(work: () => Promise<T>): Promise<T> {
    this.inUse = true
    return work().finally(() => (this.inUse = false))
  }
}
