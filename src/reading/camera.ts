import { flag } from '@/common/stored'
import type { TaskRow } from './row'
import type { ReadingSession } from './session'

/** What the phone's camera does for the customer on screen. */
export class Camera {
  /** The reader is at the camera and will come back to the same customer. */
  inUse = false

  constructor(private readonly session: ReadingSession) {}

  async showCamera(): Promise<void> {
    const { state, services, table } = this.session
    const { photo } = this.session.profile
    const { item } = state
    if (!item) return
    if (photo.notWhileWaiting && flag(item.finished) && !flag(item.isupload)) {
      return services.screen.toast({ text: photo.notWhileWaiting })
    }
    const taken = await this.use(() => services.photos.take(table, item, photo))
    // The reader may have walked on while the picture was being made.
    if (!taken || state.item?.rowid !== item.rowid) return
    state.isphotoflag = true
    if (photo.readBy && services.setting(photo.readBy)) {
      this.takeReading(item, await services.photos.readLast(item))
    }
  }

  /** The photo of this visit was deleted: where one is demanded, it is again. */
  forgetPhoto(): void {
    this.session.state.isphotoflag = false
  }

  /** Takes the reading off a photo of the dial. */
  async scanMeter(): Promise<void> {
    const { state, services, table } = this.session
    const { item } = state
    if (!item) return
    this.takeReading(item, await this.use(() => services.photos.recognise(table, item)))
  }

  private takeReading(item: TaskRow, reading: number | undefined): void {
    const { state } = this.session
    const stillThere = state.item?.rowid === item.rowid && !flag(item.isupload)
    if (reading !== undefined && stillThere) this.session.checkNumber(String(reading))
  }

  private use<T>(work: () => Promise<T>): Promise<T> {
    this.inUse = true
    return work().finally(() => (this.inUse = false))
  }
}
