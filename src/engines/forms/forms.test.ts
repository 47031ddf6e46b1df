import { effectScope, nextTick } from 'vue'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { draftOf } from '@/common/drafts'
import { Problem } from '@/common/problemText'
import { RequestFailed } from '@/http/failure'
import { pickImages } from '@/platform/camera'
import { daysUsed } from '@/platform/clock'
import { confirm, toast } from '@/platform/dialogs'
import { files } from '@/platform/files'
import { navigation } from '@/platform/navigation'
import { storage } from '@/platform/storage'
import { everyKind, type Answers } from './everyKind.fake'
import type { Form } from './form'
import { person } from './person.fake'
import { ask, startAgain, stay } from './steps'

vi.mock('@/platform/files', async () => ({
  files: (await import('@/platform/files.memory')).memoryFiles(),
}))
vi.mock('@/platform/camera')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')

const DRAFT = 'every kind 0102003192'
const server = { photo: vi.fn(), form: vi.fn() }
const open = (changes: Partial<Form<Answers>> = {}) =>
  person<Answers>(() => ({ ...everyKind(server), ...changes }))

beforeEach(() => {
  vi.useRealTimers()
  vi.resetAllMocks()
  storage.remove('formDrafts')
  storage.set('userno', '1001')
  storage.set('hasLogin', true)
  let photos = 0
  server.photo.mockImplementation(async () => ({ name: `F${++photos}` }))
  server.form.mockResolvedValue('提交成功')
  vi.mocked(confirm).mockResolvedValue(true)
  vi.mocked(pickImages).mockImplementation(async () => [new Blob(['x'])])
})

const filledIn = {
  换表方式: '换新表',
  施工内容: '管道安装,沟槽开挖',
  新表身号: '5201',
  拆表底度: '2217',
}

it('sends what was entered into every kind of field, as the server takes it', async () => {
  const { enters, photographs, taps } = await open()
  await enters(filledIn)
  await enters({ 水表厂家: '清源智能', 合同编号: 'HT-2026-002', '备注：': '表盘起雾' })
  await enters({ 换表日期: '2026-06-19', 到场时间: '2026-06-19 08:30:00', 联系电话: '13900001234' })
  await expect(enters({ 地址: '别处' })).rejects.toThrow("地址 can't be typed into")
  await photographs('拆表底度照片')
  await photographs('管线走向照片')
  await taps('提交')
  expect(server.form).toHaveBeenCalledWith({
    way: '换新',
    maker: '清源',
    contract: 'HT',
    work: '沟槽,管道',
    newMeterNo: '5201',
    oldTo: '2217',
    newTo: '0',
    phone: '13900001234',
    day: '2026-06-19',
    moment: '2026-06-19 08:30:00',
    address: '河东路88号',
    remark: '表盘起雾',
    pipe: 'F2',
    dial: 'F1',
    post: '',
  })
  expect(toast).toHaveBeenLastCalledWith('提交成功')
})

it('takes a reading in digits, and a number as it was meant', async () => {
  const { enters, values } = await open()
  await enters({
    拆表底度: ' -12.7',
    新表底度: '.5',
    新表身号: ' YS52 0119046A ',
    '备注：': ' 表盘 起雾\n',
  })
  expect(values.value).toMatchObject({
    oldTo: '12',
    newTo: '',
    newMeterNo: 'YS520119046A',
    remark: '表盘 起雾',
  })
})

it('says at every field what is wrong, once somebody thinks that he is done', async () => {
  const { enters, taps, complaints, isMarked, form } = await open()
  const marked = () => form.value!.fields.filter(isMarked).map(({ label }) => label)
  expect(marked()).toEqual(['换表方式', '施工内容', '拆表底度', '拆表底度照片'])
  await enters({ 换表方式: '换新表' })
  expect(marked()).toContain('新表身号')
  expect(complaints.value.size).toBe(0)

  await taps('提交')
  expect(toast).toHaveBeenLastCalledWith('请填写新表身号')
  expect([...complaints.value.keys()].sort()).toEqual(['dial', 'newMeterNo', 'oldTo', 'work'])
  await enters({ 换表方式: '不处理' })
  expect(complaints.value.has('newMeterNo')).toBe(false)
  expect(confirm).not.toHaveBeenCalled()
})

describe('a form', () => {
  it('is sent once, waits for its photos, and keeps everything when it is refused', async () => {
    const { enters, photographs, taps, values, photos } = await open()
    await enters(filledIn)
    server.photo.mockResolvedValueOnce(undefined).mockResolvedValueOnce(undefined)
    await photographs('拆表底度照片')
    await taps('提交')
    expect(toast).toHaveBeenLastCalledWith('有图片未上传成功，请重试或删除')
    expect(server.form).not.toHaveBeenCalled()

    await photos('dial').send(values.value.dial[0])
    server.form.mockRejectedValueOnce(new Problem('已施工'))
    await Promise.all([taps('提交'), taps('提交')])
    expect(toast).toHaveBeenLastCalledWith('已施工', { icon: 'fail' })
    expect(values.value).toMatchObject({ newMeterNo: '5201', dial: [{ state: 'sent' }] })
    await taps('提交')
    expect(server.form).toHaveBeenCalledTimes(2)
  })

  it.each([
    ['was lost', { errMsg: 'request:fail timeout' }],
    ['came from a server that fell over, perhaps after its work', { statusCode: 500, data: {} }],
  ])('asks before it goes out again when the answer %s', async (_, reply) => {
    const before = await open()
    const sent = () => server.form.mock.calls.length
    await before.enters(filledIn)
    await before.photographs('拆表底度照片')
    server.form.mockRejectedValueOnce(new RequestFailed(reply))
    await before.taps('提交')
    const answers = [true, false]
    vi.mocked(confirm).mockImplementation(async () => answers.shift() ?? true)
    // Also after the phone has closed the app.
    const { taps } = await open()
    await taps('提交')
    expect(confirm).toHaveBeenLastCalledWith(
      expect.objectContaining({ content: expect.stringContaining('结果不明') }),
    )
    expect(sent()).toBe(1)
    await taps('提交')
    expect(sent()).toBe(2)
  })

  it.each(['重置', '重新填写'])('asks the same after %s', async (how) => {
    const run = vi.fn(async () => '保存成功')
    run.mockRejectedValueOnce(new RequestFailed({ errMsg: 'request:fail timeout' }))
    const actions = [{ text: '提交', run }, startAgain<Answers>({ newMeterNo: '' })]
    const first = await open({ actions })
    await first.enters({ 新表身号: '5201' })
    await first.taps('提交')
    const { taps, startAnew } = await open({ actions })
    await (how === '重置' ? taps(how) : startAnew())
    vi.mocked(confirm).mockResolvedValue(false)
    await taps('提交')
    expect(run).toHaveBeenCalledOnce()
  })

  it('keeps everything where 重置 was a slip', async () => {
    vi.mocked(confirm).mockResolvedValue(false)
    const { enters, taps, values } = await open({
      actions: [startAgain<Answers>({ newMeterNo: '' })],
    })
    await enters({ 新表身号: '5201' })
    await taps('重置')
    expect(values.value.newMeterNo).toBe('5201')
  })

  it('asks nobody about an earlier try of which it finds out by itself', async () => {
    const run = vi.fn(async () => '保存成功')
    run.mockRejectedValueOnce(new RequestFailed({ errMsg: 'request:fail timeout' }))
    const { taps } = await open({ actions: [{ text: '提交', run, findsOut: true }] })
    await taps('提交')
    await taps('提交')
    expect(run).toHaveBeenCalledTimes(2)
    expect(confirm).not.toHaveBeenCalled()
  })

  it('asks about an earlier try only on its own page', async () => {
    const run = vi.fn(async () => '保存成功')
    run.mockRejectedValueOnce(new RequestFailed({ errMsg: 'request:fail timeout' }))
    const form = { ...everyKind(server), actions: [{ text: '提交', run }] }
    await (await person<Answers>(() => form)).taps('提交')
    let comeBack = () => {}
    const returned = () => new Promise<void>((resolve) => (comeBack = resolve))
    const { taps } = await person<Answers>(() => form, returned)
    void taps('提交')
    await new Promise((passed) => setTimeout(passed))
    expect(confirm).not.toHaveBeenCalled()
    comeBack()
    await vi.waitFor(() => expect(run).toHaveBeenCalledTimes(2))
    expect(confirm).toHaveBeenCalledOnce()
  })

  it('goes back after it was sent, unless its user has left already', async () => {
    const scope = effectScope()
    const run = vi.fn(async () => '保存成功')
    const { taps, enters } = await scope.run(() => open({ actions: [{ text: '保存', run }] }))!
    await taps('保存')
    await enters({ 新表身号: '5201' })
    run.mockImplementation(async () => {
      scope.stop()
      return '保存成功'
    })
    await taps('保存')
    expect(run).toHaveBeenCalledTimes(2)
    expect(navigation.back).toHaveBeenCalledTimes(1)
  })

  it('asks nothing of who has left while it looked into something', async () => {
    const scope = effectScope()
    const run = vi.fn(async () => '保存成功')
    const look = async () => {
      scope.stop()
      return true
    }
    const before = [look, ask()]
    const { taps } = await scope.run(() => open({ actions: [{ text: '保存', before, run }] }))!
    vi.mocked(confirm).mockClear()
    await taps('保存')
    expect(confirm).not.toHaveBeenCalled()
    expect(run).not.toHaveBeenCalled()
  })
})

it('moves on only from its own page, not from one that the user has opened over it', async () => {
  const run = async () => '已分派'
  let comeBack = () => {}
  const returned = () => new Promise<void>((resolve) => (comeBack = resolve))
  const form = { ...everyKind(server), actions: [{ text: '分派', run }] }
  const { taps } = await person<Answers>(() => form, returned)
  const tapped = taps('分派')
  await vi.waitFor(() => expect(toast).toHaveBeenCalledWith('已分派'))
  expect(navigation.back).not.toHaveBeenCalled()
  comeBack()
  await tapped
  expect(navigation.back).toHaveBeenCalledOnce()
})

it("that can't be opened says why, and can be opened again", async () => {
  const opens = vi.fn().mockRejectedValueOnce(new Problem('网络异常'))
  const { form, problem, reopen } = await person<Answers>(opens)
  expect([form.value, problem.value]).toEqual([undefined, '网络异常'])
  opens.mockResolvedValueOnce(everyKind(server))
  await reopen()
  expect([form.value?.id, problem.value]).toEqual(['every kind', ''])
})

it('takes a second quick tap for the same, but not a changed form', async () => {
  const run = vi.fn(async () => '提交成功')
  const { taps, enters } = await open({ actions: [{ text: '提交', run, after: stay }] })
  await taps('提交')
  await taps('提交')
  expect(run).toHaveBeenCalledTimes(1)
  await enters({ 新表身号: '5201' })
  await taps('提交')
  expect(run).toHaveBeenCalledTimes(2)
  const later = performance.now() + 1000
  const clock = vi.spyOn(performance, 'now').mockReturnValue(later)
  await taps('提交')
  clock.mockRestore()
  expect(run).toHaveBeenCalledTimes(3)
})

describe('what nobody has sent yet', () => {
  function days(count: number): void {
    for (let day = 0; day < count; day++) {
      vi.useFakeTimers({ now: Date.now() + 24 * 3600 * 1000, toFake: ['Date'] })
      daysUsed()
    }
  }

  it('waits for who left or was thrown out, for its own user only', async () => {
    const before = await open()
    await before.enters({ ...filledIn, 新表底度: '' })
    await before.photographs('拆表底度照片')

    storage.set('userno', '1002')
    const colleague = await open()
    expect(colleague.values.value).toMatchObject({ newMeterNo: '', newTo: '0', dial: [] })
    expect(colleague.restored.value).toBe(false)
    storage.set('userno', '1001')
    const staged = vi.fn()
    const { values, taps, restored } = await open({ staged })
    expect(restored.value).toBe(true)
    expect(staged).not.toHaveBeenCalled()
    expect(values.value).toMatchObject({ newMeterNo: '5201', newTo: '', maker: undefined })
    expect(values.value.dial).toMatchObject([{ name: 'F1', state: 'sent' }])

    await taps('提交')
    expect(restored.value).toBe(false)
    const staging = { staged: async () => ({ newMeterNo: '5202' }) }
    expect((await open(staging)).values.value).toMatchObject({ newMeterNo: '5202', oldTo: '' })
  })

  it('has the photo that was still being made smaller when its user left', async () => {
    const scope = effectScope()
    const left = await scope.run(() => open())!
    let finish = () => {}
    const save = vi.spyOn(files, 'save')
    save.mockReturnValueOnce(new Promise<void>((resolve) => (finish = resolve)))
    const photographed = left.photographs('拆表底度照片')
    await vi.waitFor(() => expect(save).toHaveBeenCalled())
    scope.stop()
    const opening = open()
    finish()
    await photographed
    expect((await opening).values.value.dial).toHaveLength(1)
  })

  it('holds what the user changed; the day and what the server knows are those of now', async () => {
    const first = everyKind(server).values
    await (await open({ staged: async () => ({ oldTo: '7' }) })).enters({ 新表身号: '5201' })
    const now = { ...first, day: '2026-06-19', address: '河东路90号' }
    const { values, enters } = await open({ values: now })
    expect(values.value).toMatchObject({ ...now, newMeterNo: '5201', oldTo: '7' })
    await enters({ 新表身号: '', 拆表底度: '' })
    await nextTick()
    expect((await open()).restored.value).toBe(false)
  })

  it('holds an answer that went back to the first one after another was kept', async () => {
    const { enters, taps } = await open()
    await enters({ 新表身号: '5201' })
    await taps('暂存')
    await enters({ 新表身号: '' })
    await nextTick()
    expect((await open()).restored.value).toBe(false)
    const kept = { ...everyKind(server).values, newMeterNo: '5201' }
    expect((await open({ values: kept })).values.value.newMeterNo).toBe('')
  })

  it('ends with its pictures when its user begins anew, and after two weeks', async () => {
    for (const end of ['begins anew', 'two weeks']) {
      const before = await open()
      await before.enters({ 新表身号: '5201' })
      await before.photographs('拆表底度照片')
      await vi.waitFor(() => expect(before.values.value.dial).toMatchObject([{ state: 'sent' }]))
      await nextTick()
      const [{ path }] = before.values.value.dial
      days(13)
      const { restored, startAnew, values, enters } = await open()
      expect(restored.value).toBe(true)
      vi.mocked(confirm).mockResolvedValueOnce(false)
      await startAnew()
      expect(values.value.newMeterNo).toBe('5201')
      if (end === 'begins anew') await startAnew()
      else days(2)
      const now = end === 'begins anew' ? values : (await open()).values
      expect(now.value).toMatchObject({ newMeterNo: '', dial: [] })
      await enters({ 新表底度: '1' })
      await vi.waitFor(async () => expect(await files.exists(path)).toBe(false))
      draftOf(DRAFT).forget()
    }
  })

  describe('once it is submitted and left', () => {
    /** Submits, and leaves as soon as `wait` is being waited for. Gives what answers that. */
    async function submitAndLeave(wait: 'photo' | 'form', changes: Partial<Form<Answers>> = {}) {
      let answer = (_given: unknown) => {}
      server[wait].mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
      const scope = effectScope()
      const left = await scope.run(() => open(changes))!
      await left.enters(filledIn)
      await left.photographs('拆表底度照片')
      const sending = left.taps('提交')
      await vi.waitFor(() => expect(confirm).toHaveBeenCalled())
      scope.stop()
      await new Promise((passed) => setTimeout(passed))
      return { sending, answer }
    }
    const photo = { name: 'F9' }

    it.each([
      ['photo', photo],
      ['form', '提交成功'],
    ] as const)('its maker waits for the %s, and finds no draft', async (wait, given) => {
      const { sending, answer } = await submitAndLeave(wait)
      const opening = open()
      answer(given)
      await sending
      const { values, restored } = await opening
      expect([values.value.newMeterNo, restored.value]).toEqual(['', false])
      expect(server.form).toHaveBeenCalledOnce()
    })

    it.each([
      ['taken', false, 1],
      ['refused', false, 0],
      ['taken', true, 0],
    ])(
      'one that closes does so for him, too, once it is %s, unless it is for the next one (%s): %i',
      async (answered, isNew, times) => {
        const actions = everyKind(server).actions.map((action) => ({ ...action, after: undefined }))
        const { sending, answer } = await submitAndLeave('form', { actions, isNew })
        const opening = open({ actions, isNew })
        answer(answered === 'taken' ? '提交成功' : Promise.reject(new Problem('已施工')))
        await sending
        await opening
        expect(navigation.back).toHaveBeenCalledTimes(times)
      },
    )

    it('a refused one is there again, and so is one whose photo was not taken', async () => {
      server.form.mockRejectedValueOnce(new Problem('已施工'))
      for (const taken of [photo, undefined]) {
        const { sending, answer } = await submitAndLeave('photo')
        const opening = open()
        answer(taken)
        await sending
        const { values } = await opening
        expect(values.value).toMatchObject({ newMeterNo: '5201', dial: [{}] })
        draftOf(DRAFT).drop()
      }
    })

    it('a colleague has his own at once, and nothing goes out or is told in his name', async () => {
      const { sending, answer } = await submitAndLeave('photo')
      storage.set('userno', '1002')
      vi.mocked(toast).mockClear()
      expect((await open()).values.value.newMeterNo).toBe('')
      answer(photo)
      await sending
      expect(server.form).not.toHaveBeenCalled()
      expect(toast).not.toHaveBeenCalled()
      storage.set('userno', '1001')
      const { values, taps } = await open()
      expect(values.value.dial).toMatchObject([{ name: 'F9', state: 'sent' }])
      await taps('提交')
      expect(server.form).toHaveBeenCalledOnce()
    })
  })

  it('is not sent when its user left with a question still to come', async () => {
    server.form.mockRejectedValueOnce(new RequestFailed({ errMsg: 'request:fail timeout' }))
    const before = await open()
    await before.enters(filledIn)
    await before.photographs('拆表底度照片')
    await before.taps('提交')
    const scope = effectScope()
    const { taps } = await scope.run(() => open())!
    // He leaves by a notice while he is asked whether it may go out again.
    vi.mocked(confirm).mockImplementation(async ({ content }) => {
      if (content?.includes('结果不明')) scope.stop()
      return true
    })
    await taps('提交')
    expect(server.form).toHaveBeenCalledOnce()
    expect((await open()).values.value.newMeterNo).toBe('5201')
  })

  it('fits a form that has more fields now, and stays out of one in which nothing can be done', async () => {
    draftOf(DRAFT).keep({ newMeterNo: '5201', gone: 'x' })
    expect((await open()).values.value).toEqual({ ...everyKind(server).values, newMeterNo: '5201' })
    expect((await open({ actions: [] })).values.value.newMeterNo).toBe('')
    expect((await open()).restored.value).toBe(false)
  })

  it('never comes back for another customer', async () => {
    await (await open()).enters({ 新表身号: '5201' })
    const other = await open({ customer: { clientId: '0102003303' } })
    expect(other.values.value.newMeterNo).toBe('')
    expect((await open()).values.value.newMeterNo).toBe('5201')
  })

  it('is never kept without an id', async () => {
    await (await open({ id: undefined })).enters(filledIn)
    await nextTick()
    expect((await open({ id: undefined })).values.value.newMeterNo).toBe('')
    expect(storage.get('formDrafts')).toBeUndefined()
  })
})
