import { beforeEach, describe, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { uploadPhotos } from '@/api/file'
import { getChangeTasks, uploadChgMeterInfo } from '@/api/meterTasks'
import { photographed } from '@/common/photos'
import { selectSql, updateSql } from '@/common/sqllite_utils/sqlutil'
import { newPhone, onPhone } from '@/common/sqllite_utils/phone.fake'
import { person } from '@/engines/forms/person.fake'
import type { Reply } from '@/http/client'
import { RequestFailed } from '@/http/failure'
import { pickImages } from '@/platform/camera'
import { confirm, confirmAtLeft, toast } from '@/platform/dialogs'
import { files } from '@/platform/files'
import { navigation } from '@/platform/navigation'
import { storage } from '@/platform/storage'
import { downloadTasks } from '@/features/tasks'
import { keptChange } from './change'
import { keptDismantling } from './dismantling'
import { giveUpResult } from './giveUpResult'
import { olderDownload, refreshTasks, wholeDownload } from './workDownloads'
import { olderChange, undoChange } from './older'
import { changes, everyonesChanges } from './taskOutboxes'
import { uploadTasks } from './uploadTasks'
import { useWaiting } from './useWaiting'
import { changing, type KeptTask } from './works'

vi.mock('@/platform/files', async () => ({
  files: (await import('@/platform/files.memory')).memoryFiles(),
}))
vi.mock('@/api/file', async (original) => ({
  ...(await original<object>()),
  uploadPhotos: vi.fn(),
}))
vi.mock('@/api/meterTasks')
vi.mock('@/platform/camera')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')

const open = { clientId: 'a', oldMeterNo: '4188', oldTo: 120, userNo: '1001' }
const toDo = { ...open, finished: 0, isupload: 0 }
const done = { ...open, finished: 1, isupload: 0 }

const tasks = (columns = 'id, finished, isupload') =>
  selectSql<KeptTask<'tb_task_hb'>>(`select ${columns} from tb_task_hb order by id`)

function fitter(id = 7) {
  storage.set('user', { id, clientId: 'a' })
  return person(() => keptChange({}))
}

const way = (xm: string, pam: string, pav: string) => ({ xm, pam, pav })

beforeEach(async () => {
  vi.resetAllMocks()
  for (const kept of ['formDrafts', 'unansweredRows']) storage.remove(kept)
  storage.set('userno', '1001')
  storage.set('hasLogin', true)
  storage.set(
    'misDictionary',
    JSON.stringify([
      way('换表方式', 'HX', '换新表'),
      way('换表方式', 'YT', '原表退回'),
      way('换表方式', 'KF', '开封复用'),
      way('换表方式', 'BC', '不处理'),
      way('换表方式', 'FZ', '复装'),
      way('拆表方式', '1', '卸表'),
      way('拆表方式', '2', '丢失'),
    ]),
  )
  vi.mocked(confirmAtLeft).mockResolvedValue(true)
  vi.mocked(confirm).mockResolvedValue(true)
  vi.mocked(pickImages).mockImplementation(async () => [new Blob(['x'])])
  vi.mocked(uploadPhotos).mockResolvedValue({} as Reply<undefined>)
  await newPhone()
})

describe('a meter change', () => {
  beforeEach(() => onPhone('tb_task_hb', { ...toDo, id: 7 }, { ...toDo, id: 8 }))

  it('is kept in its own task, with its photos by their places', async () => {
    const { enters, photographs, taps, photos, values } = await fitter()
    await enters({ '新表身号：': '4188' })
    await taps('保存')
    expect(toast).toHaveBeenLastCalledWith('旧表身号不能与新表身号相同')
    await enters({ '新表身号：': '5201', '备注信息：': '井深,无盖' })
    for (const place of ['拆表底度', '新表起度', '表柱']) await photographs(place)
    await taps('保存')

    const [dial, newDial, post] = [values.value.dial, values.value.newDial, values.value.post].map(
      ([{ name }]) => name,
    )
    expect(await tasks('id, chType, newMeterNo, remark, photoFile, finished')).toEqual([
      {
        id: 7,
        chType: 'HX',
        newMeterNo: '5201',
        remark: '井深，无盖,',
        photoFile: `${dial},${newDial},${post}`,
        finished: 1,
      },
      expect.objectContaining({ id: 8, finished: 0 }),
    ])
    expect(navigation.back).toHaveBeenCalledWith(2)

    await photos('post').remove(values.value.post[0])
    expect((await tasks('photoFile'))[0]).toEqual({ photoFile: `${dial},${newDial},` })
  })

  it.each([
    ['1', '', ['换新表', '不处理'], '换新表'],
    ['FJ', '', ['换新表', '原表退回', '开封复用', '不处理'], undefined],
    ['2', 'KF', ['换新表', '原表退回', '开封复用', '不处理'], '换新表'],
    ['FZ', '', ['换新表', '不处理'], undefined],
  ])('of type %s for reason "%s" can be done by %j', async (type, reason, offered, first) => {
    await updateSql('update tb_task_hb set type = ?, reason = ?', 'smartphone', [type, reason])
    const { form, values } = await fitter()
    const field = form.value!.fields.find(({ label }) => label === '换表方式：')!
    const options = 'options' in field ? await field.options(values.value, '') : []
    expect(options.map(({ text }) => text)).toEqual(offered)
    expect(values.value.way?.text).toBe(first)
  })

  it('that puts the old meter back copies its numbers, and locks them or not', async () => {
    await updateSql(`update tb_task_hb set type = 'FJ'`)
    const { enters, values } = await fitter()
    await enters({ '拆表底度：': '131', '换表方式：': '原表退回' })
    expect(values.value).toMatchObject({ newMeterNo: '4188', newTo: '131' })
    await expect(enters({ '新表底度：': '1' })).rejects.toThrow()
    await enters({ '换表方式：': '开封复用', '拆表底度：': '135' })
    expect(values.value.newTo).toBe('135')
    await enters({ '新表底度：': '1', '拆表底度：': '136' })
    expect(values.value.newTo).toBe('1')
  })

  it('that put the old meter back is corrected as a whole', async () => {
    await updateSql(`update tb_task_hb set finished = 1, chType = 'YT', oldTo = 13, newTo = 13`)
    const { enters, values } = await fitter()
    for (const reading of ['131', '135']) await enters({ '拆表底度：': reading })
    expect(values.value.newTo).toBe('135')
  })

  it.each([
    ['the old reading is missing', { '拆表底度：': '' }, '未填写拆表底度'],
    [
      'the new meter begins with it after a slip',
      { '拆表底度：': '131', '换表方式：': '开封复用' },
      '新表底度与拆表底度131相同',
    ],
  ])('is asked about by its figure where %s', async (_, answers, doubt) => {
    await updateSql(`update tb_task_hb set reason = 'KF'`)
    const { enters, photographs, taps } = await fitter()
    await enters(answers)
    await enters({ '换表方式：': '换新表', '新表身号：': '5201' })
    for (const place of ['拆表底度', '新表起度', '表柱']) await photographs(place)
    await taps('保存')
    const content = `${doubt}，是否保存数据？`
    expect(confirmAtLeft).toHaveBeenCalledExactlyOnceWith({ title: '提示', content })
  })

  it('that was left undone needs only a reason', async () => {
    const { enters, taps } = await fitter()
    await enters({ '换表方式：': '不处理' })
    await taps('保存')
    expect(toast).toHaveBeenLastCalledWith('请备注不处理原因')
    await enters({ '备注信息：': '无人' })
    vi.mocked(confirmAtLeft).mockResolvedValueOnce(false)
    await taps('保存')
    expect(await tasks()).toContainEqual({ id: 7, finished: 0, isupload: 0 })
    await taps('保存')
    expect(await tasks()).toContainEqual({ id: 7, finished: 1, isupload: 0 })
  })

  it('that is taken back is a task again, unless the server has it', async () => {
    const [task] = await tasks('*')
    await updateSql(`update tb_task_hb set finished = 1, newMeterNo = '5' where id = 7`)
    expect(await undoChange(task)).toBe(true)
    expect(await tasks('finished, newMeterNo')).toContainEqual({ finished: 0, newMeterNo: '' })
    await updateSql('update tb_task_hb set finished = 1, isupload = 1')
    expect(await undoChange(task)).toBe(false)
    expect(await tasks('finished')).toEqual([{ finished: 1 }, { finished: 1 }])
  })
})

it.each([
  ['upload page', (task: KeptTask) => giveUpResult('tb_task_hb', { ...task, rowid: 1 })],
  ['older list', (task: KeptTask) => undoChange(task as KeptTask<'tb_task_hb'>)],
])(
  'a result that is given up on the %s takes its half-made correction along',
  async (_, giveUp) => {
    await onPhone('tb_task_hb', { ...done, id: 7, newMeterNo: '5201', refusal: '表身号重复' })
    for (const { enters } of [await fitter(), await person(olderChange)]) {
      await enters({ '新表身号：': '5202' })
      await nextTick()
    }
    expect((await fitter()).restored.value).toBe(true)

    expect(await giveUp((await tasks('*'))[0])).toBe(true)
    for (const { restored, values } of [await fitter(), await person(olderChange)]) {
      expect(restored.value).toBe(false)
      expect(values.value.newMeterNo).toBe('')
    }
  },
)

it('a removal needs photos of the meter and of where it hung', async () => {
  await onPhone('tb_task_cb', { ...toDo, id: 7 })
  storage.set('user', { id: 7, clientId: 'a' })
  const { enters, photographs, taps } = await person(() => keptDismantling({}))
  await enters({ '拆表底度：': '140' })
  await photographs('拆表底度')
  await taps('保存')
  expect(toast).toHaveBeenLastCalledWith('表柱需要拍照片')
  await photographs('表柱')
  await taps('保存')
  const [row] = await selectSql('select rmType, oldTo, finished from tb_task_cb')
  expect(row).toEqual({ rmType: '1', oldTo: 140, finished: 1 })
})

it('a correction keeps day and way, and a reading below the last one is asked about each time', async () => {
  const wrong = { oldTo: 5, taskTo: '120', rmType: '2', rmDate: '2026-03-01' }
  await onPhone('tb_task_cb', { ...done, ...wrong, id: 7, refusal: '底度有误' })
  storage.set('user', { id: 7, clientId: 'a' })
  const { enters, photographs, taps } = await person(() => keptDismantling({}))
  await photographs('拆表底度')
  await photographs('表柱')
  await enters({ '拆表底度：': '12' })
  const isAsked = (content: string) =>
    expect(confirmAtLeft).toHaveBeenLastCalledWith({ title: '提示', content })
  vi.mocked(confirmAtLeft).mockResolvedValueOnce(false).mockResolvedValueOnce(false)
  await taps('保存')
  isAsked('拆表底度12小于上期行至120，是否保存数据？')
  await enters({ '拆表底度：': '120' })
  await taps('保存')
  isAsked('拆表底度与上期行至120相同，是否保存数据？')
  await enters({ '拆表底度：': '125' })
  await taps('保存')
  isAsked('是否保存数据')
  expect(confirm).not.toHaveBeenCalled()
  const [row] = await selectSql('select oldTo, taskTo, rmType, rmDate from tb_task_cb')
  expect(row).toEqual({ ...wrong, oldTo: 125 })
})

describe('an upload', () => {
  it('takes each task by itself, and puts what the server said behind the fitter’s words', async () => {
    await onPhone(
      'tb_task_hb',
      { ...done, id: 7, remark: '井深,' },
      { ...done, id: 8, remark: ',' },
    )
    await onPhone('tb_task_hb', { ...toDo, id: 8 }, { ...done, id: 9, userNo: '1002' })
    vi.mocked(uploadChgMeterInfo).mockImplementation(async ({ id }) =>
      id === 7 ? { code: 500, msg: '表身号,重复' } : { code: '200', msg: '成功' },
    )
    expect(await changes.send()).toMatchObject({ taken: 1, left: [{ reason: '表身号,重复' }] })
    expect(await tasks('id, isupload, remark')).toEqual([
      { id: 7, isupload: 0, remark: '井深,表身号,重复' },
      { id: 8, isupload: 1, remark: ',' },
      { id: 8, isupload: 1, remark: null },
      { id: 9, isupload: 0, remark: null },
    ])
    expect((await fitter()).values.value.remark).toBe('井深')
  })

  it('tells of a refused change that the server may have, if an earlier answer was lost', async () => {
    await onPhone('tb_task_hb', { ...done, id: 7 })
    const { rows } = useWaiting(changing)
    const refusal = { code: 500, msg: '任务不存在' }
    vi.mocked(uploadChgMeterInfo)
      .mockRejectedValueOnce(new RequestFailed({ statusCode: 502 }))
      .mockResolvedValueOnce(refusal)
    await uploadTasks(changing)
    await uploadTasks(changing)
    const { refusal: kept } = (await tasks('refusal'))[0]
    expect(kept).toBe('任务不存在')
    await vi.waitFor(() => expect(rows.value[0].reason).toMatch(/^任务不存在（.*可能已收到）$/))
  })

  it('says nothing of the kind while a refused one is on its way again', async () => {
    await onPhone('tb_task_hb', { ...done, id: 7, refusal: '表身号重复' })
    let answer = (_: object) => {}
    vi.mocked(uploadChgMeterInfo).mockReturnValue(new Promise((resolve) => (answer = resolve)))
    const { rows } = useWaiting(changing)
    const sending = uploadTasks(changing)
    await vi.waitFor(() => expect(uploadChgMeterInfo).toHaveBeenCalled())
    await vi.waitFor(() => expect(rows.value).toMatchObject([{ reason: '表身号重复' }]))
    answer({ code: 500, msg: '表身号重复' })
    await sending
  })

  it('by the older road names the fitter of each change, and the sender where nobody is named', async () => {
    const fitters = ['1001', '1002', 'undefined']
    await onPhone('tb_task_hb', ...fitters.map((userNo, id) => ({ ...done, id, userNo })))
    vi.mocked(uploadChgMeterInfo).mockResolvedValue({ code: 200 })
    expect(await everyonesChanges.send()).toMatchObject({ taken: 3 })
    const sent = vi.mocked(uploadChgMeterInfo).mock.calls
    expect(sent.map(([{ id }, sender]) => [id, sender?.userNo]).sort()).toEqual([
      [0, '1001'],
      [1, '1002'],
      [2, '1001'],
    ])
  })

  it('cuts no word of a change that was told in the older way', async () => {
    await onPhone('tb_task_hb', { ...toDo, id: 7 })
    storage.set('user', { id: 7, clientId: 'a' })
    const { enters, taps } = await person(olderChange)
    await enters({ '新表身号：': '5201', '备注信息：': '井深,积水' })
    await taps('保存')
    vi.mocked(uploadChgMeterInfo).mockResolvedValue({ code: 500, msg: '表身号重复' })
    await changes.send()
    expect(await tasks('remark')).toEqual([{ remark: '井深，积水,表身号重复' }])
    expect((await person(olderChange)).values.value.remark).toBe('井深，积水')
  })
})

describe('on a phone that passes from hand to hand', () => {
  beforeEach(() =>
    onPhone(
      'tb_task_hb',
      { ...toDo, id: 7 },
      { ...done, id: 8, newMeterNo: '5208' },
      { ...done, id: 9, isupload: 1 },
      { ...toDo, id: 10 },
    ),
  )

  it("a colleague's download and upload leave the first one's tasks and photos as they are", async () => {
    const photo = { imgtype: 'changejpg', isupload: '0' }
    for (const [clientId, type] of ['8 HB1', '8 CB1', '20 HB1'].map((each) => each.split(' '))) {
      const ipath = `photos/${clientId}${type}`
      await files.save(ipath, new Blob(['x']))
      await onPhone('pht_record', { ...photo, clientId, type, ipath, iname: `${clientId}${type}` })
    }
    storage.set('userno', '1002')
    const his = { ...toDo, userNo: '1002' }
    vi.mocked(getChangeTasks).mockResolvedValue({
      code: 200,
      data: [10, 20].map((id) => ({ ...his, id })),
    })
    vi.mocked(uploadChgMeterInfo).mockResolvedValue({ code: 200 })
    for (const bring of [
      refreshTasks,
      (work: typeof changing) => downloadTasks(wholeDownload(work)),
    ]) {
      await bring(changing)
      expect(await tasks('id, userNo, finished')).toMatchObject([
        { id: 7, userNo: '1001', finished: 0 },
        { id: 8, userNo: '1001', finished: 1 },
        { id: 9, userNo: '1001', finished: 1 },
        ...[10, 20].map((id) => ({ id, userNo: '1002', finished: 0 })),
      ])
    }
    vi.mocked(uploadPhotos).mockResolvedValue({ statusCode: 200, data: { code: 200 } } as never)
    await uploadTasks(changing)
    expect(uploadChgMeterInfo).not.toHaveBeenCalled()
    const left = `select iname from pht_record where isupload is not '1'`
    expect(await selectSql(left)).toEqual([{ iname: '8HB1' }])
  })

  it('photos go with their own task, though a colleague has another one of the same number', async () => {
    const ipath = 'photos/dial'
    await files.save(ipath, new Blob(['x']))
    const { clientId, task } = photographed('tb_task_hb', { ...done, id: 8 })
    const photo = { clientId, task, userno: '1001', type: 'HB1', imgtype: 'changejpg' }
    await onPhone('pht_record', { ...photo, ipath, iname: 'dial', isupload: '0' })
    await onPhone('tb_task_hb', { ...toDo, id: 8, clientId: 'b', userNo: '1002' })
    vi.mocked(uploadChgMeterInfo).mockResolvedValue({ code: 200 })
    vi.mocked(uploadPhotos).mockResolvedValue({ statusCode: 200, data: { code: 200 } } as never)
    await uploadTasks(changing)
    expect(await selectSql('select isupload from pht_record')).toEqual([{ isupload: '1' }])
  })
})

it("a colleague's result of the same task is neither written over nor counted as sent", async () => {
  const his = { ...done, id: 7, userNo: '1002', newMeterNo: '5209' }
  await onPhone('tb_task_hb', his, { ...toDo, id: 7 })
  vi.mocked(uploadChgMeterInfo).mockResolvedValue({ code: 200 })
  const { enters, photographs, taps } = await fitter()
  await enters({ '新表身号：': '5201' })
  for (const place of ['拆表底度', '新表起度', '表柱']) await photographs(place)
  await taps('保存')
  await uploadTasks(changing)
  expect(await tasks('userNo, newMeterNo, isupload')).toEqual([
    { userNo: '1002', newMeterNo: '5209', isupload: 0 },
    { userNo: '1001', newMeterNo: '5201', isupload: 1 },
  ])
})

it("the user's own result opens, though a colleague's open row of the same task lies before it", async () => {
  const own = { ...done, id: 7, newMeterNo: '5201', refusal: '表身号重复' }
  await onPhone('tb_task_hb', { ...toDo, id: 7, userNo: '1002' }, own)
  expect((await fitter()).values.value.newMeterNo).toBe('5201')
})

async function photographDial(id: number) {
  await files.save('photos/dial', new Blob(['x']))
  const photo = { ...photographed('tb_task_hb', { ...done, id }), userno: '1001', isupload: '0' }
  const file = { iname: 'dial', ipath: 'photos/dial', type: 'HB1', imgtype: 'changejpg' }
  await onPhone('pht_record', { ...photo, ...file })
}

it('a photo counts as left behind only when the upload is over that brings it after its result', async () => {
  await onPhone('tb_task_hb', { ...done, id: 7 })
  await photographDial(7)
  vi.mocked(uploadChgMeterInfo).mockResolvedValue({ code: 200 })
  let fail = () => {}
  vi.mocked(uploadPhotos).mockReturnValue(
    new Promise((_, reject) => (fail = () => reject(new RequestFailed({})))),
  )
  const { rows } = useWaiting(changing)
  const sending = uploadTasks(changing)
  await vi.waitFor(() => expect(uploadPhotos).toHaveBeenCalled())
  await vi.waitFor(() => expect(rows.value).toEqual([]))
  fail()
  await sending
  await vi.waitFor(() => expect(rows.value).toMatchObject([{ remedy: '重新上传' }]))
})

it("photos of the user's own result go out beside a colleague's of the same task", async () => {
  await onPhone('tb_task_hb', { ...done, id: 7, userNo: '1002' }, { ...done, id: 7 })
  await photographDial(7)
  vi.mocked(uploadChgMeterInfo).mockResolvedValue({ code: 200 })
  vi.mocked(uploadPhotos).mockResolvedValue({ statusCode: 200, data: { code: 200 } } as never)
  await uploadTasks(changing)
  expect(await selectSql('select isupload from pht_record')).toEqual([{ isupload: '1' }])
})

it("tasks without an id are told apart by their meters: the other one isn't done as well", async () => {
  await onPhone('tb_task_hb', done, { ...toDo, oldMeterNo: '4199' })
  vi.mocked(uploadChgMeterInfo).mockResolvedValue({ code: 200 })
  await uploadTasks(changing)
  expect(await tasks('oldMeterNo, isupload')).toEqual([
    { oldMeterNo: '4188', isupload: 1 },
    { oldMeterNo: '4199', isupload: 0 },
  ])
})

it("a change is taken back at its own meter, though a colleague's or another has the same number", async () => {
  const others = [
    { ...done, userNo: '1002' },
    { ...done, oldMeterNo: '4199' },
  ]
  await onPhone('tb_task_hb', ...others, done)
  const task = (await tasks('*')).at(-1)!
  const photo = { ...photographed('tb_task_hb', task), type: 'HB', imgtype: 'changejpg' }
  await onPhone('pht_record', { ...photo, iname: 'his', ipath: 'his', userno: '1002' })
  await onPhone('pht_record', { ...photo, iname: 'mine', ipath: 'mine', userno: '1001' })
  expect(await undoChange(task)).toBe(true)
  expect(await selectSql('select iname from pht_record')).toEqual([{ iname: 'his' }])
  expect(await tasks('userNo, oldMeterNo, finished')).toEqual([
    { userNo: '1002', oldMeterNo: '4188', finished: 1 },
    { userNo: '1001', oldMeterNo: '4199', finished: 1 },
    { userNo: '1001', oldMeterNo: '4188', finished: 0 },
  ])
})

describe('while a change is on its way', () => {
  const atServer: unknown[] = []
  let answer = (_: { code: number }) => {}
  beforeEach(async () => {
    atServer.length = 0
    await onPhone('tb_task_hb', { ...done, id: 7, newMeterNo: '5201' })
    vi.mocked(uploadChgMeterInfo).mockImplementation(({ newMeterNo }) => {
      atServer.push(newMeterNo)
      return new Promise((resolve) => (answer = resolve))
    })
  })
  const isSent = (times: number) => vi.waitFor(() => expect(atServer).toHaveLength(times))

  it('a second tap sends nothing, and a correction follows it', async () => {
    const uploads = [uploadTasks(changing), uploadTasks(changing)]
    await isSent(1)
    await updateSql(`update tb_task_hb set newMeterNo = '5202'`)
    answer({ code: 200 })
    await isSent(2)
    answer({ code: 200 })
    await Promise.all(uploads)
    expect(atServer).toEqual(['5201', '5202'])
    expect(await tasks()).toEqual([{ id: 7, finished: 1, isupload: 1 }])
  })

  it.each([
    ['taken', 200, '任务已上传或已不在手机上', '5201'],
    ['refused', 500, '保存成功，记得去上传数据哦!', '5202'],
  ])('a correction waits for the answer: %s', async (_answer, code, told, kept) => {
    const { enters, photographs, taps } = await fitter()
    await enters({ '新表身号：': '5202' })
    for (const place of ['拆表底度', '新表起度', '表柱']) await photographs(place)
    const sending = uploadTasks(changing)
    await isSent(1)
    const saving = taps('保存')
    answer({ code })
    await Promise.all([sending, saving])
    expect(vi.mocked(toast).mock.calls.flat()).toContain(told)
    expect((await tasks('newMeterNo'))[0]).toEqual({ newMeterNo: kept })
  })

  it.each([
    ['upload page', (task: KeptTask) => giveUpResult('tb_task_hb', { ...task, rowid: 1 })],
    ['older list', (task: KeptTask) => undoChange(task as KeptTask<'tb_task_hb'>)],
  ])("it isn't given up on the %s, and a correction keeps its photos", async (_, giveUp) => {
    const { enters, photographs, taps } = await fitter()
    await enters({ '新表身号：': '5202' })
    for (const place of ['拆表底度', '新表起度', '表柱']) await photographs(place)
    const sending = uploadTasks(changing)
    await isSent(1)
    const givenUp = giveUp((await tasks('*'))[0])
    await vi.waitFor(() => expect(toast).toHaveBeenCalledWith(expect.stringMatching('^正在上传，')))
    const saving = taps('保存')
    answer({ code: 500 })
    await Promise.all([sending, saving])
    expect(await givenUp).toBe(false)
    expect(await tasks('newMeterNo, finished')).toEqual([{ newMeterNo: '5202', finished: 1 }])
    expect(await selectSql('select count(*) n from pht_record')).toEqual([{ n: 3 }])
  })

  it('a cut line leaves it waiting, and taking it back asks first', async () => {
    vi.mocked(uploadChgMeterInfo).mockRejectedValueOnce(new RequestFailed({}))
    await uploadTasks(changing)
    const [task] = await tasks('*')
    expect(task).toMatchObject({ finished: 1, isupload: 0, newMeterNo: '5201' })
    vi.mocked(confirm).mockResolvedValueOnce(true).mockResolvedValueOnce(false)
    expect(await undoChange(task)).toBe(false)
    expect(await tasks()).toEqual([{ id: 7, finished: 1, isupload: 0 }])
  })
})

it('new tasks leave unsent work alone, and bring back what the office hands out again', async () => {
  await onPhone(
    'tb_task_hb',
    { ...done, id: 7 },
    { ...toDo, id: 8 },
    { ...done, id: 9, isupload: 1 },
  )
  const sent = [7, 9, 10].map((id) => ({ ...toDo, id }))
  vi.mocked(getChangeTasks).mockResolvedValue({ code: 200, data: sent })
  await refreshTasks(changing)
  expect(await tasks()).toEqual([
    { id: 7, finished: 1, isupload: 0 },
    { id: 9, finished: 0, isupload: 0 },
    { id: 10, finished: 0, isupload: 0 },
  ])
})

it('what was sent today stays at the next whole download, and what went earlier leaves', async () => {
  const sentBefore = { ...done, id: 8, isupload: 1, uptime: '2026-01-05' }
  await onPhone('tb_task_hb', { ...done, id: 7 }, sentBefore)
  vi.mocked(uploadChgMeterInfo).mockResolvedValue({ code: 200 })
  await uploadTasks(changing)
  vi.mocked(getChangeTasks).mockResolvedValue({ code: 200, data: [{ ...toDo, id: 9 }] })
  await downloadTasks(wholeDownload(changing))
  expect(await tasks()).toEqual([
    { id: 7, finished: 1, isupload: 1 },
    { id: 9, finished: 0, isupload: 0 },
  ])
})

it('the older download waits for unsent work, and forgets only photos whose task has left', async () => {
  const photo = { imgtype: 'changejpg', type: 'HB', isupload: '1' }
  await onPhone('pht_record', { ...photo, clientId: '7' }, { ...photo, clientId: '8' })
  await onPhone('tb_task_hb', { ...done, id: 7 })
  vi.mocked(getChangeTasks).mockResolvedValue({ code: 200, data: [{ ...toDo, id: 8 }] })
  await downloadTasks(olderDownload)
  expect(toast).toHaveBeenLastCalledWith('还有未提交的换表数据')
  await updateSql('update tb_task_hb set isupload = 1')
  await downloadTasks(olderDownload)
  expect(await tasks()).toEqual([{ id: 8, finished: 0, isupload: 0 }])
  expect(await selectSql('select clientId from pht_record')).toEqual([{ clientId: '8' }])
})

it('what was left half filled in ends with its task: sent, or gone from the phone', async () => {
  const ids = [7, 8, 9]
  await onPhone('tb_task_hb', ...ids.map((id) => ({ ...(id === 9 ? done : toDo), id })))
  for (const id of ids) {
    await (await fitter(id)).enters({ '拆表底度：': '130' })
    await nextTick()
  }
  const hand = (...out: number[]) => {
    const data = out.map((id) => ({ ...toDo, id }))
    vi.mocked(getChangeTasks).mockResolvedValueOnce({ code: 200, data })
    return refreshTasks(changing)
  }
  await hand(8)
  vi.mocked(uploadChgMeterInfo).mockResolvedValue({ code: 200 })
  await uploadTasks(changing)
  await hand(...ids)
  const restored = ids.map(async (id) => (await fitter(id)).restored.value)
  expect(await Promise.all(restored)).toEqual([false, true, false])
})
