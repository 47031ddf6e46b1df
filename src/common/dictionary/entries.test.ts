import { describe, expect, it, test } from 'vitest'
import { optionsOf, spellName, spellOut } from './entries'

const states = [
  { pan: 'waterstatus', pam: '01', pav: '正常', xm: '用水状态' },
  { pan: 'waterstatus', pam: '2', pav: '估抄', xm: '用水状态' },
]

describe('a coded value', () => {
  test.each([
    ['01', '01:正常', '正常'],
    [1, '01:正常', '正常'],
    ['正常', '01:正常', '正常'],
    ['01:正常', '01:正常', '正常'],
    ['7:停用', '7:停用', '停用'],
    ['自定', '自定', '自定'],
    ['undefined', '', ''],
  ])('%j reads %j or %j', (stored, whole, name) => {
    expect([spellOut(stored, states), spellName(stored, states)]).toEqual([whole, name])
  })

  it('can be picked, or none', () => {
    expect(optionsOf(states, '请选择')).toEqual([
      { text: '请选择', value: '' },
      { text: '正常', value: '01' },
      { text: '估抄', value: '2' },
    ])
    expect(optionsOf([], '请选择')).toEqual([])
  })
})
