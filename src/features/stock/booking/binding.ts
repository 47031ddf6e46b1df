import { getWorkflowMeterCountInfoList, type Meter, type OrderCounts } from '@/api/warehouse'
import { isUnanswered } from '@/http/attempt'
import { RequestFailed } from '@/http/failure'
import { number } from '@/common/stored'
import { decide, toast } from '@/platform/dialogs'
import { storage, storedText } from '@/platform/storage'
import { countKinds, meterKindName, kindOf, type KindCount } from '../meters/meterKinds'

export const BY_NUMBER = '1'
export const BY_ORDERS = '2'

/** What the meters go out for: the orders behind a binding number, or some that were chosen. */
export interface Binding {
  kind: '' | typeof BY_NUMBER | typeof BY_ORDERS
  bindingNum: string
  workflowIdS: string[]
  /** What these orders need. */
  needs?: OrderCounts
  /** The user wants none, and the choice is closed. */
  declined: boolean
  /** It comes from a staging that was bound: the orders have to be chosen again. */
  wasBound?: boolean
}

export const unbound = (): Binding => ({
  kind: '',
  bindingNum: '',
  workflowIdS: [],
  needs: undefined,
  declined: false,
})

/** Meters of this type go out for one order, and nobody counts them. */
const FOR_ONE = '1'
/** Those of this one are held against what the orders need. */
const FOR_MANY = '4'

export const bindsOrders = (type: string) => type === FOR_ONE || type === FOR_MANY
export const isCounted = (type: string) => type === FOR_MANY

const LAST_KIND = 'bindingType'
const wantsBinding = () =>
  decide({
    content: '是否勾选捆绑编号和绑定工单？',
    confirmText: '去勾选',
    cancelText: '不绑定',
  })

let asked = 0 // counts questions and changes of the kind: an answer from before the last one is dropped

/** Orders have been chosen, or a number that stands for some. */
const isChosen = ({ bindingNum, workflowIdS }: Binding) =>
  bindingNum !== '' || workflowIdS.length > 0

/** Ticks a kind of binding, or none. What was chosen by the other kind goes. */
export function tick(binding: Binding, kind: Binding['kind'], outboundType: string): void {
  binding.kind = kind
  if (!kind) return
  if (storedText(LAST_KIND) !== kind) {
    if (kind === BY_NUMBER) binding.workflowIdS = []
    else binding.bindingNum = ''
    binding.needs = undefined
    asked++
  }
  storage.set(LAST_KIND, kind)
  if (isChosen(binding) && !binding.needs) void loadNeeds(binding, outboundType)
}

let asking = Promise.resolve()

/** Asks what the chosen orders need, once a kind is ticked. */
export function loadNeeds(binding: Binding, outboundType: string): Promise<void> {
  asking = askNeeds(binding, outboundType)
  return asking
}

async function askNeeds(binding: Binding, outboundType: string): Promise<void> {
  const { kind, bindingNum, workflowIdS } = binding
  const mine = ++asked
  if (!kind) return void (binding.needs = undefined)
  if (kind === BY_NUMBER && !bindingNum) {
    binding.needs = undefined
    return toast('该输入捆绑编号！')
  }
  if (kind === BY_ORDERS && !workflowIdS.length) return void (binding.needs = undefined)
  const orders = kind === BY_NUMBER ? { bindingNum } : { workflowIdS: [...workflowIdS] }
  try {
    const needs = await getWorkflowMeterCountInfoList(orders, { outboundType, bindingType: kind })
    if (mine !== asked) return
    const rows = needs?.tbWorkflowMeterInfoDTOS
    if (!Array.isArray(rows) || (kind === BY_NUMBER && !rows.length)) return notFound(binding)
    binding.needs = needs
  } catch (error) {
    if (mine !== asked) return
    // Without a network nobody knows whether the number exists.
    if (error instanceof RequestFailed && !isUnanswered(error)) return notFound(binding)
    binding.needs = undefined
    toast((error as Error).message, { icon: 'fail' })
  }
}

/** The user has left the field with the number: one that brought no answer is asked about again. */
export async function enterNumber(binding: Binding, typed: string, outboundType: string) {
  const bindingNum = typed.trim()
  if (bindingNum && bindingNum === binding.bindingNum && binding.needs) return
  binding.bindingNum = bindingNum
  await loadNeeds(binding, outboundType)
}

export function chooseOrders(binding: Binding, workflowIdS: string[], outboundType: string) {
  binding.workflowIdS = workflowIdS
  return loadNeeds(binding, outboundType)
}

function notFound(binding: Binding): void {
  Object.assign(binding, { bindingNum: '', needs: undefined })
  toast('该捆绑编号不存在！')
}

/** How many of the listed meters are of each kind that the orders need, in the orders' own order. */
export const countedFor = ({ needs }: Binding, meters: readonly Meter[]) =>
  (needs?.tbWorkflowMeterInfoDTOS ?? []).map((need) => ({
    ...need,
    waitOutboundNum: number(need.waitOutboundNum),
    finishOutboundNum: meters.filter((meter) => kindOf(meter) === kindOf(need)).length,
  }))

/** Listed meters of kinds that the orders don't need. */
export function surplusFor(binding: Binding, meters: readonly Meter[]): KindCount[] {
  const needed = binding.needs?.tbWorkflowMeterInfoDTOS.map(kindOf) ?? []
  const others = meters.filter((meter) => !needed.includes(kindOf(meter)))
  return countKinds(others).map((kind) => ({ ...kind, needed: 0 }))
}

export const kindsFor = (binding: Binding, meters: readonly Meter[]): KindCount[] => [
  ...countedFor(binding, meters).map((row) => ({
    kind: meterKindName(row),
    count: row.finishOutboundNum,
    needed: row.waitOutboundNum,
  })),
  ...surplusFor(binding, meters),
]

/** Why a meter can't be added to those that go out for the orders; '' when it can. */
export function misfitOf(binding: Binding, meters: readonly Meter[], meter: Meter): string {
  const rows = countedFor(binding, meters)
  if (!rows.length) return ''
  const row = rows.find((each) => kindOf(each) === kindOf(meter))
  if (!row) return '水表类型不符'
  return row.finishOutboundNum >= row.waitOutboundNum ? '该类型水表已满，请核对后再出库！' : ''
}

/** Whoever declined by mistake leaves the page and comes back: he is asked again, and the draft keeps all else. */
export const offerAgain = (binding: Binding): void => void (binding.declined = false)

const NOTHING_CHOSEN = '请绑定工单或输入捆绑编号！'

/** Whether it is known what the orders need. Asks again if no answer came; if that fails, too, the user hears why. */
export async function knowsNeeds(binding: Binding, outboundType: string): Promise<boolean> {
  await asking // the tap on the button may be what ended the typing of a number
  if (!binding.kind || binding.needs) return true
  if (isChosen(binding)) await loadNeeds(binding, outboundType)
  else toast(NOTHING_CHOSEN)
  return binding.needs !== undefined
}

/** Asked before a meter is added: a stock-out for orders should name them first. */
export async function mayAdd(binding: Binding, outboundType: string): Promise<boolean> {
  if (!(await knowsNeeds(binding, outboundType))) return false
  if (binding.kind || binding.declined) return true
  return (binding.declined = (await wantsBinding()) === false)
}

/** Asked before a save: other choices in the form, and a restored staging, untick the binding, and nobody may miss that. */
export async function maySave(binding: Binding): Promise<boolean> {
  await asking
  const { kind, declined, wasBound } = binding
  if (kind || !(isChosen(binding) || wasBound) || declined) return true
  return (await wantsBinding()) === false
}

/** What keeps a bound stock-out from being saved; '' when nothing does. */
export function bindingProblem(binding: Binding, meters: readonly Meter[]): string {
  if (!binding.kind) return ''
  if (!binding.needs) return NOTHING_CHOSEN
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
