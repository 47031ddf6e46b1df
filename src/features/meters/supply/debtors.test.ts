import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { getFeeListArray } from '@/api/arrears'
import { getSheetList } from '@/api/copy'
import { stopAfterUpload } from '@/api/waterSupply'
import { confirm, toast } from '@/platform/dialogs'
import { restoring, useDebtors } from './debtors'

vi.mock('@/api/arrears')
vi.mock('@/api/copy')
vi.mock('@/api/waterSupply')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')

it('acts on each ticked customer once, though he owes for two meters, and on nobody unasked', async () => {
  vi.mocked(confirm).mockResolvedValue(true)
  vi.mocked(getSheetList).mockResolvedValue([])
  vi.mocked(stopAfterUpload).mockResolvedValue({ code: 200 })
  const data = ['7', '7', '8'].map((clientId) => ({ clientId, djs: '5秒' }))
  vi.mocked(getFeeListArray).mockResolvedValue({ code: 200, data })
  const { state, run } = effectScope().run(() => useDebtors(restoring))!
  state.typed.value = { clientId: '7' }
  state.search()
  await vi.waitUntil(() => state.current.value.rows?.length)

  await run()
  expect(toast).toHaveBeenLastCalledWith('请选择用户')
  expect(stopAfterUpload).not.toHaveBeenCalled()
  state.chosen.turn(state.current.value.rows![0])
  await run()
  expect(stopAfterUpload).toHaveBeenCalledWith([{ clientId: '7', syscode: 3 }])
})
