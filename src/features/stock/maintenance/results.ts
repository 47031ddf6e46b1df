import {
  insertMaintainResult,
  insertSurfaceWellTask,
  type MaintenanceTask,
} from '@/api/maintenance'
import type { CustomerName } from '@/common/customer'
import { dictionary, optionsOf } from '@/common/dictionary'
import { DEVICE_TASK } from '@/common/openedTasks'
import { Problem } from '@/common/problemText'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { codes, type Field, type Form, type Option } from '@/engines/forms'
import { neededCustomer } from '@/engines/forms/neededCustomer'
import { businessPhotos, type Photo } from '@/engines/photos'
import { Refused } from '@/http/failure'
import { accepted } from '@/http/mis'
import { storage } from '@/platform/storage'

const kinds = () => dictionary.caption('维护类型')

/** The task that was tapped last, in whichever list. */
export const openMaintenanceTask = () => storage.get<MaintenanceTask>(DEVICE_TASK)

interface Result {
  dealresult: string
  remark: string
  filename: Photo[]
}

const remarkAndPhotos = (clientId: unknown) =>
  [
    { kind: 'longText', name: 'remark', label: '备注：', placeholder: '请添加备注' },
    {
      kind: 'photos',
      name: 'filename',
      label: '上传图片：',
      album: businessPhotos(text(clientId)),
      max: 9,
      whenFull: 'clear and pick',
    },
  ] satisfies Field<Result>[]

interface Way {
  address: 'address' | 'addRess'
  /** What kind of work it is: its name, and the code that the server gets. */
  kind(task: MaintenanceTask): { name: string; code?: MaintenanceTask['manageType'] }
  /** In place of the server's own words. */
  done?: string
  refused?: string
}

/** What was done about the open task. */
const result =
  ({ address, kind, done, refused }: Way) =>
  (): Form<Result> | undefined => {
    const task = openMaintenanceTask()
    if (!task) return undefined
    const { name, code } = kind(task)
    return {
      id: `maintenance ${task.logId}`,
      customer: { ...task, address: task[address] },
      values: { dealresult: text(task.dealresult), remark: text(task.remark), filename: [] },
      fields: [
        { kind: 'line', label: '表身号：', text: () => text(task.meterNo) },
        { kind: 'line', label: '维护类型：', text: () => name },
        { kind: 'longText', name: 'dealresult', label: '处理结果：' },
        ...remarkAndPhotos(task.clientId),
      ],
      actions: [
        {
          text: '提交数据',
          before: [{ at: 'dealresult', text: '请填写处理结果' }],
          async run(answers) {
            const { logId, clientId } = task
            const request = insertMaintainResult({
              logId,
              clientId,
              managetype: code,
              ...codes(answers),
              remark: answers.remark || (task.remark === undefined ? undefined : ''),
            })
            try {
              const { msg } = await accepted(request)
              return done ?? text(msg)
            } catch (error) {
              throw refused && error instanceof Refused ? new Problem(refused) : error
            }
          },
        },
      ],
    }
  }

export const equipmentResult = result({
  address: 'addRess',
  kind({ manageType }) {
    const entry = kinds().findLast(({ pam }) => text(pam) === text(manageType))
    return { name: text(entry?.pav), code: entry?.pam }
  },
})

export const wellResult = result({
  address: 'address',
  kind: ({ busName, manageType }) => ({ name: text(busName), code: manageType }),
  done: '提交成功',
  refused: '上传失败',
})

interface WellWork extends Omit<Result, 'dealresult'> {
  managetype?: Option
}

/** Work on the well of a customer's meter that nobody had asked for. */
export async function wellWork(named: CustomerName): Promise<Form<WellWork> | undefined> {
  const customer = named.clientId ? named : await neededCustomer()
  if (!customer) return undefined
  const clientId = text(customer.clientId)
  const [reading] = await selectSql<{ gpspoint: unknown }>(
    'select gpspoint from tb_task where clientId = ? limit 1',
    'smartphone',
    [clientId],
  )
  return {
    id: 'well',
    customer,
    values: { managetype: undefined, remark: '', filename: [] },
    fields: [
      {
        kind: 'choice',
        name: 'managetype',
        label: '维护类型：',
        options: () => optionsOf(kinds()),
      },
      ...remarkAndPhotos(clientId),
    ],
    actions: [
      {
        text: '提交数据',
        async run(answers) {
          const { managetype, remark, filename } = codes(answers)
          const { msg } = await accepted(
            insertSurfaceWellTask({
              clientId,
              dealresult: remark,
              managetype,
              remark: remark || undefined,
              gpspoint: text(reading?.gpspoint),
              filename,
            }),
          )
          return text(msg)
        },
      },
    ],
  }
}
