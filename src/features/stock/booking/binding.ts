import { getWorkflowMeterCountInfoList, type Meter, type OrderCounts } from '@/api/warehouse'
import { RequestFailed } from '@/http/failure'
import { toast } from '@/platform/dialogs'
import { storage, storedText } from '@/platform/storage'
import { countKinds, kindName, kindOf, type KindCount } from '../meters/kinds'

export const BY_NUMBER = '1'
export const BY_ORDERS = '2'

/** What the meters go out for: the orders behind a binding number, or some that were chosen. */
export interface Binding {
  kind: '' | typeof BY_NUMBER | typeof BY_ORDERS
  bindingNum: string
  workflowIdS: string[]
  /** What these orders need. */
  needs?: OrderCounts
}

export const unbound = (): Binding => ({ kind: '', bindingNum: '', workflowIdS: [] })

/** Meters of this type go out for one order, and nobody counts them. */
const FOR_ONE = '1'
/** Those of this one are held against what the orders need. */
const FOR_MANY = '4'

export const bindsOrders = (type: string) => type === FOR_ONE || type === FOR_MANY
export const isCounted = (type: string) => type === FOR_MANY

const LAST_KIND = 'bindingType'

/** Ticks a kind of binding, or none. What was chosen by the other kind goes. */
export function tick(binding: Binding, kind: Binding['kind']): void {
  binding.kind = kind
  if (!kind) return
  if (storedText(LAST_KIND) !== kind) {
    if (kind === BY_NUMBER) binding.workflowIdS = []
    else binding.bindingNum = ''
    binding.needs = undefined
  }
  storage.set(LAST_KIND, kind)
}

let asked = 0 // an answer that comes after a later question belongs to nobody

/** Asks what the chosen orders need. */
export async function loadNeeds(binding: Binding, outboundType: string): Promise<void> {
  const { kind, bindingNum, workflowIdS } = binding
  if (kind === BY_NUMBER && !bindingNum) return toast('该输入捆绑编号！')
  const mine = ++asked
  const orders = kind === BY_NUMBER ? { bindingNum } : { workflowIdS: [...workflowIdS] }
  try {
    const needs = await getWorkflowMeterCountInfoList(orders, { outboundType, bindingType: kind })
    if (mine !== asked) return
    if (!Array.isArray(needs?.tbWorkflowMeterInfoDTOS)) return notFound(binding)
    binding.needs = needs
  } catch (error) {
    if (mine !== asked) return
    // Without a network nobody knows whether the number exists.
    if (error instanceof RequestFailed && error.reply.statusCode) return notFound(binding)
    binding.needs = undefined
    toast((error as Error).message)
  }
}

function notFound(binding: Binding): void {
  Object.assign(binding, { bindingNum: '', needs: undefined })
  toast('该捆绑编号不存在！')
}

/** How many of the listed meters are of each kind that the orders need, in the orders' own order. */
export const countedFor = ({ needs }: Binding, meters: readonly Meter[]) =>
  (needs?.tbWorkflowMeterInfoDTOS ?? []).map((need) => ({
    ...need,
    finishOutboundNum: meters.filter((meter) => kindOf(meter) === kindOf(need)).length,
  }))

/** The same as the scanner shows it. Kinds that nobody needs stand with a need of 0. */
export function kindsFor(binding: Binding, meters: readonly Meter[]): KindCount[] {
  const rows = countedFor(binding, meters)
  const others = meters.filter((meter) => !rows.some((row) => kindOf(row) === kindOf(meter)))
  return [
    ...rows.map((row) => ({
      kind: kindName(row),
      count: row.finishOutboundNum,
      needed: row.waitOutboundNum,
    })),
    ...countKinds(others).map((kind) => ({ ...kind, needed: 0 })),
  ]
}

/** Why a meter can't be added to those that go out for the orders; '' when it can. */
export function misfitOf(binding: Binding, meters: readonly Meter[], meter: Meter): string {
  const rows = countedFor(binding, meters)
  if (!rows.length) return ''
  const row = rows.find((each) => kindOf(each) === kindOf(meter))
  if (!row) return '水表类型不符'
  return row.finishOutboundNum >= row.waitOutboundNum ? '该类型水表已满，请核对后再出库！' : ''
}

/** What keeps a bound stock-out from being saved; '' when nothing does. */
export function bindingProblem(binding: Binding, meters: readonly Meter[]): string {
  if (!binding.kind) return ''
  if (!binding.needs) return '请绑定工单或输入捆绑编号！'
  const fits = kindsFor(binding, meters).every(({ count, needed }) => count === needed)
  return binding.kind === BY_NUMBER || fits ? '' : '本次出库数量与待出库数不符！'
}

/** The binding as the warehouse takes it with a staging. */
export function bindingMembers({ kind, needs, bindingNum, workflowIdS }: Binding): object {
  if (!kind || !needs) return {}
  const { meterTotalNum: bindingMeterTotal, outboundNum: bindingOutMeterTotal } = needs
  return kind === BY_NUMBER
    ? { bindingMeterTotal, bindingNumS: bindingNum, bindingType: kind, bindingOutMeterTotal }
    : {
        bindingMeterTotal,
        bindingType: kind,
        bindingOutMeterTotal,
        workflowIdS: workflowIdS.join(','),
      }
}
