import type { BillRow } from '@/api/billLists'
import { saveConstructionLog } from '@/api/projects'
import { text } from '@/common/stored'
import { showTimeYMD1 } from '@/common/util'
import { settings } from '@/config/settings'
import { ask, code, codes, startAgain, type Form, type Option } from '@/engines/forms'
import { workflowPhotos, type Photo } from '@/engines/photos'
import { billKey, handedOver, type BillQuery } from '@/features/workflow'
import { toast } from '@/platform/dialogs'

interface SiteLog {
  cardno: string
  cardname: string
  address: string
  superviseno: string
  logtime: string
  result?: Option
  photos: Photo[]
}

/** Why no log can be sent. Who reads that first doesn't fill it in for nothing. */
export const logProblem = settings.constructionLog ? '' : '尚未设置施工日志的接收服务，暂不能提交'

function canBeSent(): boolean {
  if (logProblem) toast(logProblem)
  return !logProblem
}

/** What was done on the site of a bill that day. */
export function siteLog(query: BillQuery): Form<SiteLog> {
  const bill = billKey(query)
  const row = (handedOver('billDate') ?? {}) as BillRow
  const known = text(row.单据编号) === bill.billno ? row : {}
  const values: SiteLog = {
    cardno: text(known.户号),
    cardname: text(known.主体名称),
    address: text(known.地址),
    superviseno: '',
    logtime: showTimeYMD1(),
    result: undefined,
    photos: [],
  }
  return {
    id: `site log ${bill.billno}`,
    isNew: true,
    values,
    fields: [
      { kind: 'number', name: 'cardno', label: '户号' },
      { kind: 'text', name: 'cardname', label: '户名' },
      { kind: 'longText', name: 'address', label: '地址' },
      { kind: 'text', name: 'superviseno', label: '现场监管号' },
      { kind: 'date', name: 'logtime', label: '录入时间' },
      {
        kind: 'choice',
        name: 'result',
        label: '是否合格',
        options: () => [
          { text: '合格', value: '1' },
          { text: '不合格', value: '0' },
        ],
      },
      {
        kind: 'photos',
        name: 'photos',
        label: '图片',
        album: workflowPhotos(),
        max: 9,
        whenFull: 'clear and pick',
        sends: 'with the form',
      },
    ],
    actions: [
      startAgain<SiteLog>(values),
      {
        text: '提交',
        before: [
          canBeSent,
          { at: 'cardno', text: '请填写户号' },
          { at: 'cardname', text: '请填写户名' },
          { at: 'address', text: '请填写地址' },
          { at: 'superviseno', text: '请填写现场监管号' },
          { at: 'logtime', text: '请选择录入时间' },
          { at: 'result', text: '请选择是否合格' },
          ask(),
        ],
        async run({ photos, ...log }) {
          const reply = await saveConstructionLog(settings.constructionLog, {
            ...bill,
            ...codes(log),
            fieldids: code(photos),
          })
          return text(reply.msg)
        },
      },
    ],
  }
}
