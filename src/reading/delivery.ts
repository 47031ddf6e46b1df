import { atMost } from '@/common/atMost'
import type { ReadingProfile } from './profile'
import type { TaskRow } from './row'
import type { ReadingServices, UploadResult } from './services'
import { waitingRows, writePoint } from './store'

/** How long an upload waits for the position that belongs to its reading; less while the reader waits, too. */
const POSITION_WAIT = 10_000
const POSITION_WAIT_HELD = 3_000

/** What happens to a saved reading while the reader already stands at the next meter. */
export class Delivery {
  private readonly underWay = new Set<Promise<void>>()
  private lastUpload: Promise<void> = Promise.resolve()

  constructor(
    private readonly profile: ReadingProfile,
    private readonly services: ReadingServices,
    private readonly report: (saved: TaskRow, result: UploadResult) => Promise<void>,
  ) {}

  /** Adds the position to the row, then sends it if it is to be sent at once. */
  take(saved: TaskRow, sends: boolean): Promise<void> {
    const located = this.keep(this.upDateLocation(saved))
    if (!sends) return Promise.resolve()
    return this.keep(atMost(this.positionWait, located).then(() => this.uploadTableData(saved)))
  }

  private get positionWait(): number {
    return this.profile.upload.waits ? POSITION_WAIT_HELD : POSITION_WAIT
  }

  /** Sends what waits of a customer. One after the other, so that an older reading never arrives last. */
  uploadTableData(saved: TaskRow): Promise<void> {
    const { upload } = this.profile
    const sent = this.lastUpload.then(async () => {
      const rows = await waitingRows(upload.table, saved.clientId)
      if (rows.length) await this.report(saved, await this.services.upload.send(upload, rows))
    })
    this.lastUpload = this.keep(sent)
    return this.lastUpload
  }

  /** Settles when nothing is under way any more. */
  async settled(): Promise<void> {
    while (this.underWay.size) await Promise.all(this.underWay)
  }

  private async upDateLocation(saved: TaskRow): Promise<void> {
    const { position } = this.services
    const waits = this.profile.position === 'always' || position.findable()
    const point = waits ? await position.currentPoint(this.positionWait) : position.lastPoint()
    if (point) await writePoint(this.profile.upload.table, saved, point, this.profile.save)
  }

  /** A failed errand leaves the row as it is: it waits for the bulk upload. */
  private keep(errand: Promise<unknown>): Promise<void> {
    const kept: Promise<void> = errand
      .then(
        () => {},
        () => {},
      )
      .finally(() => this.underWay.delete(kept))
    this.underWay.add(kept)
    return kept
  }
}
