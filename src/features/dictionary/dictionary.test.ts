import { dictionary } from '@/common/dictionary'
import type { StepReport } from '@/common/stepReport'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { getAddressNormList, getDataDictionary } from '@/api/dictionary'
import { getCbjSysParams } from '@/api/fees'
import * as workflow from '@/api/workflow'
import { createStatement } from '@/common/sqllite_utils/schema'
import { createTable, insertSql, selectSql } from '@/common/sqllite_utils/sqlutil'
import { RequestFailed } from '@/http/failure'
import { useMemoryDatabase } from '@/platform/database.memory'
import { storage } from '@/platform/storage'
import { completeDictionary } from './complete'
import { renewKinds } from './dictionarySteps'
import { downloadDictionaries, fullDownload, webDownload } from './dictionaryDownload'

vi.mock('@/api/dictionary')
vi.mock('@/api/fees')
vi.mock('@/api/workflow')

const states = [
  { pan: 'waterstatus', pam: '01', pav: '正常', xm: '用水状态' },
  { pan: 'waterstatus', pam: '2', pav: '估抄', xm: '用水状态' },
]
const caliber = { pan: 'caliber', pam: '15', pav: 'DN15', xm: '水表口径' }

describe('the download', () => {
  const replies = () => {
    vi.mocked(getDataDictionary).mockResolvedValue({ code: 200, data: [caliber, ...states] })
    vi.mocked(getCbjSysParams).mockResolvedValue({
      code: 200,
      data: [{ rwid: '1', xm: '单价组成', pam: 'C01', pan: '2.10', pav: '基本水费' }],
    })
    vi.mocked(workflow.getDataDictionary).mockResolvedValue({ code: 200, data: states })
    const stepname = ['1', '2', '3', '2', '9'].map((nodetype, i) => ({
      nodetype,
      stepname: `s${i}`,
    }))
    const flows = [
      { formcode: 'A', flowname: '报修', ismeterreading: '1', stepname },
      { formcode: 'B', flowname: '过户', ismeterreading: '0' } as workflow.Flow,
    ]
    vi.mocked(workflow.getFlowStepList).mockResolvedValue({ data: flows })
    vi.mocked(workflow.getFlowcode).mockResolvedValue({
      data: flows.map((flow) => ({ 0: flow.formcode, ...flow })),
    })
  }

  const row = { pan: 'old', pam: '1', pav: 'old', xm: 'old' }

  beforeEach(async () => {
    vi.resetAllMocks()
    replies()
    for (const key of storage.keys()) storage.remove(key)
    storage.set('misDictionary', JSON.stringify([row]))
    await useMemoryDatabase()
    for (const table of ['tb_datatype', 'tb_task_ysxx'] as const) {
      await createTable(createStatement(table))
      await insertSql(table, 'pan,pam,pav,xm', [row])
    }
  })

  async function run(download = fullDownload) {
    const last = new Map<string, StepReport>()
    await downloadDictionaries(download, (report) => last.set(report.name, report))
    return [...last.values()].map(({ name, state, words }) => `${name} ${state} ${words}`).sort()
  }

  const kindsIn = async (table: string) =>
    (await selectSql<{ pan: string }>(`select pan from ${table}`)).map(({ pan }) => pan)

  it('replaces all that the app decodes without a network', async () => {
    expect(await run()).toEqual([
      '数据字典 done 数据字典下载成功',
      '水费算法 done 水费信息下载完成',
      '流程字典 done 数据下载成功',
      '流程节点 done 数据下载成功',
    ])
    expect(dictionary.kind('waterstatus')).toEqual(states)
    expect(dictionary.caption('水表口径')).toEqual([caliber])
    expect(await kindsIn('tb_datatype')).toEqual(['caliber', 'waterstatus', 'waterstatus'])
    expect(await kindsIn('tb_task_ysxx')).toEqual(['2.10'])
    expect(Object.fromEntries(storage.keys().map((key) => [key, storage.get(key)]))).toMatchObject({
      dictionary: JSON.stringify(states),
      formcodeType: 'A,B',
      copyflowcode: [{ flowcode: 'A', text: '报修' }],
      checkNode: 's0',
      wordNode: 's1,s3',
      orderNode: 's2',
    })
    expect(getAddressNormList).not.toHaveBeenCalled()
  })

  it('of the web edition asks for less', async () => {
    expect(await run(webDownload)).toHaveLength(3)
    expect(getDataDictionary).toHaveBeenCalledWith(
      expect.stringMatching(/^(\w+,){25}feespecialtype$/),
      {
        department: false,
      },
    )
    expect(storage.get('formcodeType')).toBe('A,B')
    expect(storage.get('copyflowcode')).toBeUndefined()
  })

  it('leaves what it could not replace, and says which', async () => {
    vi.mocked(getDataDictionary).mockResolvedValue({ code: 500, msg: '系统繁忙' })
    vi.mocked(workflow.getDataDictionary).mockRejectedValue(new RequestFailed({}))
    vi.mocked(workflow.getFlowStepList).mockResolvedValue({ msg: '无流程' })
    expect(await run()).toEqual([
      '数据字典 failed 数据字典下载失败',
      '流程字典 failed 网络异常，请检查网络后重试',
      '流程节点 failed 无流程',
    ])
    expect(getCbjSysParams).not.toHaveBeenCalled()
    expect(dictionary.all()).toEqual([row])
    expect(await kindsIn('tb_datatype')).toEqual(['old'])
  })

  it('keeps the dictionary when none arrives', async () => {
    vi.mocked(getDataDictionary).mockResolvedValue({ code: 200, data: [] })
    expect(await run()).toContain('数据字典 failed 数据字典下载为空')
    await renewKinds(['old'])
    expect(dictionary.all()).toEqual([row])
    expect(await kindsIn('tb_datatype')).toEqual(['old'])
  })

  it('of the web edition leaves the ways of reading', async () => {
    const way = { pan: 'checkManner', pam: '01', pav: '现场抄表', xm: '查抄方式' }
    storage.set('misDictionary', JSON.stringify([way, caliber]))
    await run(webDownload)
    expect(dictionary.all()).toEqual([way, caliber, ...states])
  })

  it('follows a sign-in where something is lacking: all of it, or the flows of a new user', async () => {
    const way = { pan: 'checkManner', pam: '01', pav: '现场抄表', xm: '查抄方式' }
    vi.mocked(getDataDictionary).mockResolvedValue({ code: 200, data: [way, ...states] })
    storage.set('userno', '1001')
    expect(await completeDictionary()).toEqual([])
    expect(dictionary.kind('checkManner')).toEqual([way])
    await completeDictionary()
    expect(getDataDictionary).toHaveBeenCalledOnce()
    expect(workflow.getFlowStepList).toHaveBeenCalledOnce()

    storage.set('userno', '1005')
    vi.mocked(workflow.getFlowStepList).mockRejectedValueOnce(new RequestFailed({}))
    expect(await completeDictionary()).toEqual(['流程节点'])
    expect(storage.get('formcodeType')).toBeUndefined()
    await completeDictionary()
    expect(storage.get('formcodeType')).toBe('A,B')
    expect(getDataDictionary).toHaveBeenCalledOnce()
  })

  it("doesn't take the flows of a former user, which arrive late, for the new one's", async () => {
    storage.set('userno', '1001')
    vi.mocked(workflow.getFlowStepList).mockImplementationOnce(async () => {
      storage.set('userno', '1005')
      return { data: [] }
    })
    await run()
    expect(storage.get('flowsOf')).toBe('1001')
  })

  it('brings his own flows to who signs in while those of the former user come', async () => {
    storage.set('hasLogin', true)
    storage.set('userno', '1001')
    let late: Promise<unknown> | undefined
    vi.mocked(workflow.getFlowStepList).mockImplementationOnce(async () => {
      storage.set('userno', '1005')
      late = completeDictionary()
      return { data: [] }
    })
    await completeDictionary()
    await late
    expect([storage.get('flowsOf'), storage.get('formcodeType')]).toEqual(['1005', 'A,B'])
  })

  it.each([[[]], [null], ['']])('keeps the fee parameters when none arrive: %j', async (none) => {
    vi.mocked(getCbjSysParams).mockResolvedValue({ code: 200, data: none as [] })
    expect(await run()).toContain('水费算法 done 水费信息下载为空')
    expect(await kindsIn('tb_task_ysxx')).toEqual(['old'])
  })
})
