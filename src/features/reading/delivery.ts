import { atMost } from '@/common/atMost'
import { flag } from '@/common/stored'
import type { ReadingProfile } from './profile'
import type { TaskRow } from './row'
import type { ReadingServices, UploadResult } from './services'
import { waitingRows, writePoint } from './store'

/** How long an upload waits for the position that belongs to its reading; less while the reader waits, too. */
const POSITION_WAIT = 10_000
const POSITION_WAIT_HELD = 3_000
/** In a cellar a request may hang for a minute. */
const LONGEST_HOLD = 10_000

/** What happens to a saved reading while the reader already stands at the next meter: position, upload, notice. */
export class Delivery {
  private readonly underWay = new Set<Promise<void>>()
  private lastUpload: Promise<void> = Promise.resolve()
  /** The reader was let go before the server had answered. */
  private overdue = false
  /** Settles when the reader has put the last notice away. */
  noticeClosed: Promise<void> = Promise.resolve()

  constructor(
    private readonly profile: ReadingProfile,
    private readonly services: ReadingServices,
    /** Shows what an upload has changed; false when the row's customer has left the screen long ago. */
    private readonly showSent: (saved: TaskRow) => Promise<boolean>,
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

  /**
   * Some screens hold the reader until the server has answered, but not for ever: the upload goes on alone, and
   * as long as it does, those that wait behind it hold nobody.
   */
  async hold(delivered: Promise<void>): Promise<void> {
    const { waits } = this.profile.upload
    if (!waits) return
    if (!this.overdue) {
      const loading = this.services.screen.loading(waits)
      const answer = delivered.then(() => true)
      const answered = await atMost(LONGEST_HOLD, answer).finally(() => loading.close())
      if (answered) return
      this.overdue = true
      void delivered.then(() => (this.overdue = false))
    }
    const { saved } = this.profile.after
    if (saved) this.services.screen.toast(saved)
  }

  /** The fee notice on demand. Online it wants the reading to be with the server first. */
  async printFun(row: TaskRow): Promise<void> {
    const { screen, online, notice } = this.services
    if (!flag(row.finished)) screen.toast({ text: '请先抄表!' })
    else if (flag(row.isupload) || !online()) await notice?.(row)
    else await this.hold(this.uploadTableData(row))
  }

  /** Sends what waits of a customer. One after the other, so that an older reading never arrives last. */
  private uploadTableData(saved: TaskRow): Promise<void> {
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

  private async report(saved: TaskRow, result: UploadResult): Promise<void> {
    const isOnScreen = await this.showSent(saved)
    this.tellOutcome(result)
    // A late notice would lie over the next customer.
    if (result.outcome !== 'taken' || !this.profile.after.notice || !isOnScreen) return
    this.noticeClosed = this.keep(this.showNotice(saved))
  }

  private async showNotice(saved: TaskRow): Promise<void> {
    await this.services.notice?.(saved)
    // Now with the server's fee.
    await this.showSent(saved)
  }

  private tellOutcome({ outcome, message }: UploadResult): void {
    const { waits, texts } = this.profile.upload
    const { screen } = this.services
    if (outcome === 'taken') {
      if (texts.taken) screen.toast(texts.taken)
    } else if (outcome === 'someRefused' && waits) {
      // Whoever is held would never get to the message that he is to confirm.
      void screen.tell(`上传失败,${message}`)
    } else if (outcome === 'refused' || outcome === 'someRefused') {
      screen.toast({ text: texts.refused })
    } else if (outcome === 'noAnswer' && waits) {
      screen.toast({ text: message })
    }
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
