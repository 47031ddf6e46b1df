import { clockTrusted } from '../parts/gates'
import { photosOnRecord, writeReading } from '../phone/storedRows'
import { isSent, type TaskRow } from '../row'
import type { Facts } from '../rules/checks'
import { columnsToWrite } from '../rules/savedColumns'
import type { Approval } from './approval'
import { isColleagues } from './colleagues'
import type { Delivery } from './delivery'
import type { EntryFields } from './entryFields'
import type { OpenBook } from './openBook'
import type { OpenPage } from './openPage'
import type { ReadingCamera } from './readingCamera'
import type { ReadingFee } from './readingFee'
import { unsaved } from './unsaved'
import type { Walking } from './walking'

interface Parts {
  entry: EntryFields
  camera: ReadingCamera
  fee: ReadingFee
  approval: Approval
  book: OpenBook
  delivery: Delivery
  walk: Walking
}

/** What the save key does, until the next customer is on screen. */
export class Saving {
  private last = { at: 0, leftOnScreen: '', ledOn: false }

  constructor(
    private readonly page: OpenPage,
    private readonly parts: Parts,
  ) {}

  /** The save key: gates, checks and questions; then the reading is written and the next customer comes. */
  async start(): Promise<void> {
    const { page } = this
    const { walk, delivery } = this.parts
    if (page.state.busy) return
    const former = this.last
    const wanted = await walk.waitFor(() => page.alone(() => this.save()))
    if (!wanted || this.last === former) return
    await delivery.noticeClosed
    await walk.turn(wanted)
  }

  private async save(): Promise<void> {
    const { page } = this
    const { state, profile } = page
    if (!state.item || this.isTapTooMany() || isColleagues(page, state.item)) return
    // The reading is the one that stood there at the tap, whatever is typed meanwhile.
    const facts = await this.facts(state.item)
    if (!(await page.pass([clockTrusted, ...profile.gates]))) return
    const approved = await this.parts.approval.of(facts)
    if (!approved || !(await page.pass(profile.lastGates, approved.how))) return
    await this.toCopyMeter(facts, approved.mark)
  }

  /** Wet fingers tap more than once: as long as nothing new is entered, the next taps belong to the save. */
  private isTapTooMany(): boolean {
    const { at, leftOnScreen } = this.last
    return performance.now() - at < 1000 && this.onScreen === leftOnScreen
  }

  /** A save has just led on to this customer, and nothing was entered since. */
  get hasJustLedOn(): boolean {
    return this.last.ledOn && this.isTapTooMany()
  }

  private get onScreen(): string {
    const { item, thisTO, checkManner, memoInfo, waterSupplement } = this.page.state
    return JSON.stringify([item?.rowid, thisTO, checkManner, memoInfo, waterSupplement])
  }

  private async facts(row: TaskRow): Promise<Facts> {
    const { entry, camera } = this.parts
    const { profile, state, table } = this.page
    const entered = entry.entered(row)
    await camera.settled()
    const all = await photosOnRecord(table, row)
    const photos = all.filter(({ own }) => own)
    const dials = all.filter(({ type }) => type === 'zc')
    const dial = dials.filter(({ own }) => own)
    const { save, photo } = profile
    const willBeNamed = { all: photos, dial, 'every dial': dials }[save.photos]
    const named = this.page.isFirst ? willBeNamed : []
    const earlier = { named, dial, none: [] }[photo.earlierCount ?? 'none']
    return { ...entered, photos, photoTaken: state.isphotoflag || earlier.length > 0 }
  }

  /** Writes the reading and brings up the next customer. Position and upload follow behind. */
  private async toCopyMeter(facts: Facts, mark: number): Promise<void> {
    const { page } = this
    const { delivery } = this.parts
    const { profile, services } = page
    const { after, upload } = profile
    const { screen } = services
    const online = services.online()
    if (!online && after.offline) screen.toast(after.offline)

    const saved = await this.write(facts, mark).catch(() => 'failed' as const)
    if (saved === 'failed') return screen.toast({ text: '保存失败' })
    if (!saved) return this.showAnew(facts.row)

    const sends = online && services.sendsByItself() && services.setting('isUploadCopyMeter')
    if (after.saved && !(sends && upload.waits)) screen.toast(after.saved)
    unsaved(page, saved).forget()
    const delivered = delivery.take(saved, sends, page.fixAge)
    // Who is shown the notice goes on when he has put it away.
    const stays = this.advances && after.notice === 'shown'
    if (stays) await page.startAgain()
    else await this.goOn(saved)
    this.noteSave(saved)
    if (sends) {
      const held = delivery.hold(delivered)
      if (!upload.aside) await held
    }
    if (!online && after.notice === 'shown') await services.notice?.(saved)
    if (!stays) return
    await delivery.noticeClosed
    await this.goOn(saved)
    this.noteSave(saved)
  }

  private noteSave({ rowid }: TaskRow): void {
    const ledOn = this.page.state.item?.rowid !== rowid
    this.last = { at: performance.now(), leftOnScreen: this.onScreen, ledOn }
  }

  /** The server has this reading already, or a download has brought the task anew, maybe for another month. */
  private async showAnew({ rowid }: TaskRow): Promise<void> {
    const { state, services } = this.page
    await this.page.refrehDate()
    if (state.item?.rowid === rowid && isSent(state.item)) return
    services.screen.toast({ text: '任务已重新下载，请核对后再保存' })
  }

  private async write(facts: Facts, mark: number): Promise<TaskRow | undefined> {
    const { row, reading, usage } = facts
    if (reading === undefined) return undefined
    const { profile, services, state, table } = this.page
    const { save, memo: memos } = profile
    const fee = await this.parts.fee.of(row, usage)
    // A remark that was typed since the tap is this reading's as well.
    const memo = state.item?.rowid === row.rowid ? state.memoInfo : facts.memo
    const values = columnsToWrite(save, {
      ...facts,
      reading,
      memo: memos.cleanStored?.(memo) ?? memo,
      fee,
      mark,
      at: services.now(),
    })
    const written = await writeReading(table, row, values, save)
    return written ? { ...row, ...values, finished: 1, isupload: 0 } : undefined
  }

  private async goOn(saved: TaskRow): Promise<void> {
    const { page } = this
    const { book, entry } = this.parts
    const { memo, after } = page.profile
    await book.note(saved)
    if (!this.advances) return page.startAgain()
    const next = await book.nextUnread(saved)
    if (next) return page.bringUp(next, memo.advancedTo)
    page.services.screen.toast({ text: '该表册已抄表结束！' })
    if (after.atEnd === 'reloads') return page.startAgain()
    entry.stay(saved)
    await page.refrehDate()
  }

  /** A save leads on to the next unread customer. */
  private get advances(): boolean {
    const { profile, services } = this.page
    const { advance } = profile.after
    return advance === 'setting' ? services.setting('isAutoCopyMeter') : advance === 'always'
  }
}
