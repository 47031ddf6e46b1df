import { getChangeTasks, getDismantlingTasks } from '@/api/meterTasks'
import type { DictionaryKind } from '@/common/dictionary'
import { text } from '@/common/stored'
import type { TableRow } from '@/common/sqllite_utils/schema'

export type KeptTable = 'tb_task_hb' | 'tb_task_cb'
export type KeptTask<T extends KeptTable = KeptTable> = TableRow<T>

/** Work on meters that is brought to the phone, done without a network and sent later. */
export interface Work {
  table: KeptTable
  name: string
  /** By which a task's first page knows the work. */
  workType: 3 | 4
  /** The kind of dictionary that names the types of its tasks. */
  types: DictionaryKind
  /** Where its pages are. */
  pages: string
  request(pagenum: number): ReturnType<typeof getChangeTasks>
}

/** A task to which nothing was done. */
export const nothingDone = {
  tb_task_hb: {
    finished: 0,
    chType: '',
    chDate: '',
    newMeterNo: '',
    remark: '',
    photoFile: '',
    factory: '',
    meterType: '',
    model: '',
  },
  tb_task_cb: { finished: 0, rmType: '', rmDate: '', remark: '', photoFile: '' },
}

/** The fitter's own words in the remark of a change; behind the first "," stands what the server said. */
export const ownWords = (remark: unknown) => text(remark).split(',')[0]

/** What a form about a change begins with. */
export const remarkSoFar = ({ finished, remark }: KeptTask<'tb_task_hb'>) =>
  finished ? ownWords(remark) : shownRemark(remark)

/** What the fitter typed, kept apart from what the server might say. */
export const asOwnWords = (typed: string) => typed.replaceAll(',', '，')

/** As a page shows it: the "," at its end only parts it from what the server might say. */
export const shownRemark = (remark: unknown) => text(remark).replace(/,$/, '')

export const changing: Work = {
  table: 'tb_task_hb',
  name: '换表',
  workType: 3,
  types: 'changetabletype',
  pages: '/pages/business/offmeter',
  request: getChangeTasks,
}

export const dismantling: Work = {
  table: 'tb_task_cb',
  name: '拆表',
  workType: 4,
  types: 'tsyy',
  pages: '/pages/business/offmetersplit',
  request: getDismantlingTasks,
}
