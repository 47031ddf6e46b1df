import { expect, it } from 'vitest'
import type { MenuGroup } from '@/api/unifyPlatApi'
import { storage } from '@/platform/storage'
import { shownGroups, storeRights } from './menuRights'

const entry = (menuName: string, menuUrl: string) => ({ menuName, menuUrl })
const page = entry('表册信息', '/pages/data/copyMeterInformation?platform=app')

it('takes rights and what has no name out of the tiles, and keeps the rights for the pages that ask', () => {
  const groups = [
    { name: '抄表', menus: [page, entry('业务办理', 'forBusiness?platform=app')] },
    { name: '权限', menus: [entry('水表普查', 'searchMeter')] },
    { name: '空', menus: null },
    { name: null, menus: [] },
    { name: '无名', menus: [{ ...page, menuName: null }] },
  ] as MenuGroup[]
  expect(shownGroups(groups)).toEqual([
    { name: '抄表', menus: [page] },
    { name: '空', menus: [] },
  ])

  storeRights(groups)
  expect(JSON.parse(storage.get<string>('btnList')!)).toEqual([
    { fname: '业务办理', url: 'forBusiness' },
    { fname: '水表普查', url: 'searchMeter' },
  ])
  storeRights([{ name: '抄表', menus: [page] }])
  expect(storage.get('btnList')).toBe('[]')
})
