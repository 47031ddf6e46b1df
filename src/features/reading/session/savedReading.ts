import { text } from '@/common/stored'
import { refusalOf } from '@/engines/outbox'
import { writeColumns } from '../phone/storedRows'
import { emptied } from '../rules/savedColumns'
import { tellIfColleagues } from './colleagues'
import type { Delivery } from './delivery'
import type { OpenBook } from './openBook'
import type { OpenPage } from './openPage'
import { unsaved } from './unsaved'

/** What a reader can still do with the reading of the customer on screen once it is saved. */
export class SavedReading {
  constructor(
    private readonly page: OpenPage,
    private readonly book: OpenBook,
    private readonly delivery: Delivery,
  ) {}

  /** Prints its fee notice. */
  printFun(): Promise<void> {
    return this.page.alone(async () => {
      const { task, services } = this.page
      if (!task) return
      // What is sent and printed is the saved reading, not the one in the field.
      if (task.entry.isUnsaved) return services.screen.toast({ text: '本期行至未保存，请先保存' })
      await this.delivery.printFun(task.state.item)
    })
  }

  /** Keeps a memo that was changed afterwards. */
  async keepMemo(): Promise<void> {
    const { task, services, table } = this.page
    if (!task || tellIfColleagues(this.page, task.state.item)) return
    const { item, memoInfo } = task.state
    const { screen } = services
    if (!memoInfo) return screen.toast({ text: '备注不能为空' })
    if (!(await writeColumns(table, item, { memoInfo }, { onlyUnsent: true }))) return
    task.entry.memoIsKept(memoInfo)
    screen.toast({ text: '备注保存成功', success: true })
    await this.page.refrehDate()
  }

  /** Takes it back, as long as the server hasn't got it. */
  cancleCopyMeter(): Promise<void> {
    return this.page.alone(async () => {
      const { profile, task, services } = this.page
      if (!task) return
      const { state } = task
      // The server may have refused it since the customer came.
      await this.page.refrehDate()
      const { item } = state
      const { cancel, entry } = profile
      const keepsTyped = cancel.keepsTyped || (!entry.correctable && refusalOf(item) !== '')
      const thisTO = state.thisTO || text(item.thisTO)
      const { screen } = services
      if (await this.delivery.takeBack(item, emptied(cancel))) {
        const draft = unsaved(this.page, item)
        if (keepsTyped) draft.keepSaved(thisTO)
        else draft.forget()
        screen.toast({ text: '取消抄表成功', success: true })
        if (cancel.leaves) return screen.leave()
      }
      await this.page.startAgain()
      await this.book.note(state.item)
    })
  }
}
