import { flag, number, text } from '@/common/stored'
import { clockTrusted } from '../parts/gates'
import { hasNamesakes, photosOnRecord, writeReading } from '../phone/storedRows'
import { isSent, type TaskRow } from '../row'
import type { Facts } from '../rules/checks'
import { columnsToWrite, type Reading } from '../rules/savedColumns'
import { approve } from './approval'
import { tellIfColleagues } from './colleagues'
import type { Delivery } from './delivery'
import type { OpenBook } from './openBook'
import type { OpenPage } from './openPage'
import type { OpenTask } from './openTask'
import type { ReadingCamera } from './readingCamera'

/** What was read at the tap on the save key, and what the reader has said to it. */
type Given = Facts & Pick<Reading, 'mark' | 'at'>

type Photo = Awaited<ReturnType<typeof photosOnRecord>>[number]

/** Whether a reading names a photo, by the profile's word for it. */
const named = {
  all: ({ own }: Photo) => own === 1,
  dial: ({ own, type }: Photo) => own === 1 && type === 'zc',
  'every dial': ({ type }: Photo) => type === 'zc',
}

/** What the save key does, until the next customer is on screen. */
export class Saving {
  constructor(
    private readonly page: OpenPage,
    private readonly camera: ReadingCamera,
    private readonly book: OpenBook,
    private readonly delivery: Delivery,
  ) {}

  /** Settles when the reader has put the last notice away. */
  get noticeClosed(): Promise<void> {
    return this.delivery.noticeClosed
  }

  /** Gates, checks and questions; then the reading is written and the next customer comes. False when it isn't saved. */
  async save(task: OpenTask): Promise<boolean> {
    const { state } = task
    if (task.isJustSaved || tellIfColleagues(this.page, state.item)) return false
    const { thisTO, isGiven } = state
    // What is typed from now on is another figure.
    state.isGiven = true
    const isSaved = await this.saveTyped(task)
    // If it isn't saved, it can still get more digits.
    if (!isSaved && state.thisTO === thisTO) state.isGiven &&= isGiven
    return isSaved
  }

  /** Whether another figure is to take the place of the one that was just saved. */
  private async isMeant(task: OpenTask, facts: Facts): Promise<boolean> {
    const { row, reading } = facts
    const isOther = flag(row.finished) && reading !== undefined && reading !== number(row.thisTO)
    if (!task.asksWhose || !isOther) return true
    const customer = text(row.clientName) || text(row.clientId)
    const namesMeter = row.meterNo && (await hasNamesakes(this.page.table, row))
    const meter = namesMeter ? `（表身号${text(row.meterNo)}）` : ''
    const question = `${customer}${meter}已保存${text(row.thisTO)}，改为${reading}吗？`
    const { screen } = this.page.services
    task.asksWhose = !(await screen.ask({ do: 'ask', text: question, rest: [] }, facts))
    if (task.asksWhose) task.entry.dropFigure()
    // The server may have taken the saved one by the time he answers.
    return !task.asksWhose && !isSent(task.state.item)
  }

  private async saveTyped(task: OpenTask): Promise<boolean> {
    const { page, camera } = this
    const { profile } = page
    // The reading is the one that stood there at the tap, whatever is typed meanwhile.
    const at = page.services.now()
    const facts = await this.facts(task)
    if (!(await this.isMeant(task, facts))) return false
    if (!(await page.pass([clockTrusted, ...profile.gates]))) return false
    const approved = await approve(page, task, facts)
    // The reader takes the photo, and then saves once more.
    if (approved === 'photo') void camera.showCamera()
    if (!approved || approved === 'photo') return false
    if (!(await page.pass(profile.lastGates, approved.how))) return false
    return this.toCopyMeter(task, { ...facts, mark: approved.mark, at })
  }

  private async facts(task: OpenTask): Promise<Facts> {
    const { entered } = task.entry
    await this.camera.settled()
    const onRecord = await photosOnRecord(this.page.table, entered.row)
    const photos = onRecord.filter(named.all)
    const photoTaken = task.state.isphotoflag || this.hasEarlier(task, onRecord)
    return { ...entered, photos, photoTaken }
  }

  /** A photo of an earlier visit that counts. */
  private hasEarlier(task: OpenTask, onRecord: Photo[]): boolean {
    const { photo, save } = this.page.profile
    if (photo.earlierCount === 'dial') return onRecord.some(named.dial)
    return photo.earlierCount === 'named' && task.isAsOpened && onRecord.some(named[save.photos])
  }

  /** Writes the reading and brings up the next customer. Position and upload follow behind. */
  private async toCopyMeter(task: OpenTask, given: Given): Promise<boolean> {
    const { page, delivery } = this
    const { profile, services } = page
    const { after, upload } = profile
    const { screen } = services
    const online = services.online()
    if (!online && after.offline) screen.toast(after.offline)

    const saved = await this.write(task, given).catch(() => 'failed' as const)
    if (saved === 'failed') screen.toast({ text: '保存失败' })
    else if (!saved) await this.showAnew(task)
    if (!saved || saved === 'failed') return false

    const sends = online && services.sendsByItself() && services.setting('isUploadCopyMeter')
    if (after.saved && !(sends && upload.waits)) screen.toast(after.saved)
    task.entry.settle(saved)
    const delivered = delivery.take(saved, sends, task.fixAge)
    // Whoever is shown the notice goes on when he has put it away.
    const seesNotice = this.advances && after.notice === 'shown'
    if (seesNotice) await this.stay(task)
    else await this.goOn(task, saved)
    if (sends) {
      const held = delivery.hold(delivered)
      if (!upload.aside) await held
    }
    if (!online && after.notice === 'shown') await services.notice?.(saved)
    if (seesNotice) {
      await delivery.noticeClosed
      await this.goOn(task, saved)
    }
    return true
  }

  /** The server has this reading already, or a download has brought the task anew, maybe for another month. */
  private async showAnew(task: OpenTask): Promise<void> {
    await this.page.refrehDate()
    if (isSent(task.state.item)) return
    const { screen } = this.page.services
    // Whoever has left the page may have saved another one on the next.
    await screen.here()
    screen.toast({ text: '任务已重新下载，请核对后再保存' })
  }

  private async write(task: OpenTask, given: Given): Promise<TaskRow | undefined> {
    const { row, reading, usage } = given
    if (reading === undefined) return undefined
    const { profile, fee, table } = this.page
    const { save, memo: memos } = profile
    const sfje = await fee.of(row, usage)
    // A memo that was typed since the tap is this reading's as well, and so is the way in which it was come by.
    const { memoInfo, checkManner } = task.state
    const values = columnsToWrite(save, {
      ...given,
      reading,
      checkManner,
      memo: memos.cleanStored?.(memoInfo) ?? memoInfo,
      fee: sfje,
    })
    const written = await writeReading(table, row, values, save)
    return written ? { ...row, ...values, finished: 1, isupload: 0 } : undefined
  }

  private async goOn(task: OpenTask, saved: TaskRow): Promise<void> {
    const { page, book } = this
    const { memo, after } = page.profile
    await book.note(saved)
    if (!this.advances) return this.stay(task)
    const next = await book.nextUnread(saved)
    if (next) {
      await page.bringUp(next, memo.advancedTo)
      return page.task?.noteSave({ ledOn: true })
    }
    page.services.screen.toast({ text: '该表册已抄表结束！' })
    if (after.atEnd === 'reloads') return this.stay(task)
    task.entry.keepOpen(saved)
    await page.refrehDate()
    task.noteSave({ ledOn: false })
  }

  private async stay(task: OpenTask): Promise<void> {
    await this.page.startAgain()
    task.noteSave({ ledOn: false })
  }

  /** A save leads on to the next unread customer. */
  private get advances(): boolean {
    const { profile, services } = this.page
    const { advance } = profile.after
    return advance === 'setting' ? services.setting('isAutoCopyMeter') : advance === 'always'
  }
}
