import { ref } from 'vue'
import { toast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'

/** From which usage on a reading of these calibers is in doubt. */
export interface WaterRule {
  cliber1: string
  cliber2: string
  type: 'percentage' | 'waterQuantity'
  /** The place of `type` in the choice. */
  current: 0 | 1
  waterNumber: string
}

export const calibers = [
  15, 20, 25, 40, 50, 80, 100, 150, 200, 240, 250, 300, 400, 500, 600, 800, 1000, 1200, 1400, 1600,
  1800,
].map(String)

export const ruleTypes = [
  { type: 'percentage', name: '百分比' },
  { type: 'waterQuantity', name: '水量' },
] as const

const KEPT = 'wanterStandList'

export function useWaterRules() {
  const rules = ref(storage.get<WaterRule[]>(KEPT) ?? [])

  function add() {
    rules.value.push({
      cliber1: '',
      cliber2: '',
      type: 'percentage',
      current: 0,
      waterNumber: '',
    })
  }

  function remove(rule: WaterRule) {
    if (rules.value.length < 2) return toast('已删除到最后一条，不可删除')
    rules.value.splice(rules.value.indexOf(rule), 1)
  }

  function choose(rule: WaterRule, current: 0 | 1) {
    rule.current = current
    rule.type = ruleTypes[current].type
  }

  function save() {
    storage.set(KEPT, rules.value)
    toast('保存成功', { icon: 'success' })
  }

  return { rules, add, remove, choose, save }
}
