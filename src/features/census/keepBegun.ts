import { keepInRow } from '@/engines/forms'
import type { Task } from './surveyFindings'

/** Writes at once what belongs to a task before its survey is saved. */
export const keepBegun = ({ id, clientId, meterNo, isupload }: Task, found: Partial<Task>) =>
  keepInRow('tb_task_pc', { id, clientId, meterNo, isupload }, found, {
    // By this column the next download knows that work on the task has begun.
    sql: `update tb_task_pc set hangMethod = coalesce(hangMethod, '')
      where id is ? and clientId is ? and meterNo is ?`,
    values: [id, clientId, meterNo],
  })
