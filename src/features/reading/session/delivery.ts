import { atMost } from '@/common/atMost'
import { flag, text } from '@/common/stored'
import { awaitedWords, type Sent } from '@/engines/outbox'
import type { ReadingProfile } from '../profile'
import { colleagueOf, type TaskRow } from '../row'
import type { ColumnValues } from '../rules/savedColumns'
import type { ReadingServices } from '../phone/services'
import { writeColumns, writePoint } from '../phone/storedRows'

/** How long an upload waits for the position that belongs to its reading; less while the reader waits, too. */
const POSITION_WAIT = 10_000
const POSITION_WAIT_HELD = 3_000
/** The last part of that wait, for storing the position: a row that changes after it has left goes out once more. */
const TIME_TO_STORE = 1_000
/** So many ms a reader is held at most: in a cellar a request may hang for a minute. */
const LONGEST_HOLD = 10_000
/** What takes no longer needs no loading sign. */
const UNNOTICED = 300

/** What happens to a saved reading while the reader already stands at the next meter: position, upload, notice. */
export class Delivery {
  private readonly underWay = new Set<Promise<void>>()
  private lastUpload: Promise<void> = Promise.resolve()
  /** Settles once the last reading has its position, or there is none. */
  private located: Promise<void> = Promise.resolve()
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
  take(saved: TaskRow, sends: boolean, fixAge: number): Promise<void> {
    this.located = this.keep(this.upDateLocation(saved, fixAge))
    return sends ? this.sendLocated(saved) : Promise.resolve()
  }

  /** Sends the reading once it has its position, or has waited long enough for one. */
  private sendLocated(saved: TaskRow): Promise<void> {
    const located = atMost(this.positionWait, this.located)
    return this.keep(located.then(() => this.uploadTableData(saved)))
  }

  private get positionWait(): number {
    return this.profile.upload.waits ? POSITION_WAIT_HELD : POSITION_WAIT
  }

  /**
   * Some screens hold the reader until the server has answered, but not for ever: the upload goes on alone, and
   * as long as it does, those that wait behind it hold nobody.
   */
  async hold(delivered: Promise<void>): Promise<void> {
    const { waits, aside } = this.profile.upload
    if (!waits) return
    if (!this.overdue) {
      const loading = this.services.screen.loading(waits, { aside })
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
    const { screen, online, sendsByItself, notice } = this.services
    if (!flag(row.finished)) screen.toast({ text: '请先抄表!' })
    else if (flag(row.isupload) || !online() || !sendsByItself()) await notice?.(row)
    else await this.hold(this.sendLocated(row))
  }

  /**
   * Takes a reading back, as long as the server hasn't got it; one that is on its way waits for the answer. False
   * when it stands.
   */
  async takeBack(row: TaskRow, columns: ColumnValues): Promise<boolean> {
    const { table } = this.profile.upload
    if (!flag(row.finished)) return writeColumns(table, row, columns, { onlyUnsent: true })
    const { screen } = this.services
    const customer = text(row.clientName) || text(row.clientId)
    let outcome = await this.askServer(row, columns)
    if (outcome === 'silent')
      screen.toast({ text: `服务器还没有答复，${customer}暂时不能取消抄表，请稍后再试` })
    if (outcome === 'unclear') {
      const question = `${customer}的抄表数据已发送，但没有收到服务器的答复，可能已经入账。是否仍要取消抄表？`
      await screen.here()
      if (!(await screen.confirm(question))) return false
      outcome = await this.askServer(row, columns, { sure: true })
    }
    if (outcome === 'sent') screen.toast({ text: '抄表数据已上传，不能取消' })
    if (outcome === 'colleague')
      screen.toast({ text: `该户由工号${colleagueOf(row)}抄表，只能由其本人取消` })
    return outcome === 'done'
  }

  private async askServer(
    { rowid, clientId }: TaskRow,
    columns: ColumnValues,
    options?: { sure: boolean },
  ) {
    const outbox = this.services.outbox(this.profile.upload)
    const waiting = new AbortController()
    const { signal } = waiting
    const outcome = outbox.takeBack({ rowid, name: clientId }, columns, { ...options, signal })
    if (await atMost(UNNOTICED, outcome)) return outcome
    const loading = this.services.screen.loading('正在等待服务器答复...')
    const answer = await atMost(LONGEST_HOLD, outcome).finally(() => loading.close())
    // The reader was told that it stands: it must not be taken back after that.
    if (!answer) waiting.abort()
    return answer ?? 'silent'
  }

  /** One after the other: in a cellar each may hang for a minute, and so many at once would never end. */
  private uploadTableData(saved: TaskRow): Promise<void> {
    const outbox = this.services.outbox(this.profile.upload)
    const { rowid, clientId } = saved
    const only = { sql: 'rowid = ? and clientId = ?', values: [rowid, clientId] }
    const sent = this.lastUpload.then(async () => this.report(saved, await outbox.send(only)))
    this.lastUpload = this.keep(sent)
    return this.lastUpload
  }

  /** Settles when nothing is under way any more. */
  async settled(): Promise<void> {
    while (this.underWay.size) await Promise.all(this.underWay)
  }

  private async upDateLocation(saved: TaskRow, fixAge: number): Promise<void> {
    const { position } = this.services
    const { upload, save, position: rule } = this.profile
    const looks = position.findable() || rule === 'always'
    const limit = this.positionWait - TIME_TO_STORE
    const fix = looks && (await atMost(limit, position.freshPoint(limit, fixAge)))
    // The last point may be that of another meter: it never becomes the place of this one.
    if (fix) await writePoint(upload.table, saved, fix, save)
    else if (!looks) await writePoint(upload.table, saved, position.lastPoint(), {})
  }

  private async report(saved: TaskRow, sent: Sent): Promise<void> {
    const isOnScreen = await this.showSent(saved)
    this.tellOutcome(saved, sent)
    const { notice } = this.profile.after
    // A late notice would lie over the next customer.
    const isDue = notice === 'sent' || (notice === 'shown' && isOnScreen)
    if (!sent.taken || !isDue) return
    this.noticeClosed = this.keep(this.showNotice(saved))
  }

  private async showNotice(saved: TaskRow): Promise<void> {
    await this.services.notice?.(saved)
    // By now the row has the server's fee.
    await this.showSent(saved)
  }

  /** The reader may stand at the next meter by now: what went wrong names its customer. */
  private tellOutcome({ clientId }: TaskRow, sent: Sent): void {
    const { taken, left, named, message, unanswered } = sent
    const { waits, texts } = this.profile.upload
    const { screen } = this.services
    const about = (words: string) => `${words}，户号：${text(clientId)}`
    const awaited = awaitedWords(sent)
    if (taken) {
      if (texts.taken) screen.toast(texts.taken)
    } else if (unanswered) {
      if (waits) screen.toast({ text: about(message) })
    } else if (awaited) {
      screen.toast({ text: about(awaited) })
    } else if (named.length && waits) {
      // Not awaited: a reader who is still held couldn't confirm it.
      void screen.tell(about(['上传失败', message].filter(Boolean).join()))
    } else if (left.length && (message || named.length)) {
      screen.toast({ text: about(texts.refused) })
    }
  }

  /** Notes an errand that is under way. If it fails, the row stays as it is and waits for the bulk upload. */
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
