import { beforeEach, expect, it, vi } from 'vitest'
import { outBound, type Staging } from '@/api/warehouse'
import { Refused, RequestFailed } from '@/http/failure'
import { toast } from '@/platform/dialogs'
import { navigation, onPageShow, useReturn } from '@/platform/navigation'
import { sides } from './sides'
import { useConfirmation } from './useConfirmation'

vi.mock('@/api/warehouse')
vi.mock('@/platform/dialogs')
vi.mock('@/platform/navigation')

const staging: Staging = { meterInfoList: [{ meterNo: '1' }] }
const lineBroke = new RequestFailed({ errMsg: 'request:fail' })

beforeEach(() => {
  vi.mocked(outBound.summary).mockResolvedValue({
    total: 1,
    caliberTotalList: [],
    meterInfoVOList: [],
  })
  vi.mocked(outBound.staged).mockReset().mockResolvedValue(staging)
  vi.mocked(outBound.book).mockReset()
  vi.mocked(navigation.open).mockReset()
  vi.mocked(useReturn).mockReturnValue(async () => {})
  vi.mocked(onPageShow).mockImplementation((show) => void show())
})

it('finds out later whether a booking that got no answer has gone through', async () => {
  const { state, problem, load, book } = useConfirmation(sides[0])
  await vi.waitFor(() => expect(state.value).toBe('ready'))
  vi.mocked(outBound.book).mockRejectedValue(lineBroke)
  vi.mocked(outBound.staged).mockRejectedValueOnce(lineBroke)
  await book()
  expect([state.value, problem.value]).toEqual(['ready', lineBroke.message])
  await book() // with nothing to book
  expect(outBound.book).toHaveBeenCalledOnce()
  expect(navigation.open).not.toHaveBeenCalled()

  vi.mocked(outBound.staged).mockResolvedValue('')
  await load()
  expect(toast).toHaveBeenLastCalledWith('出库成功')
  expect(navigation.open).toHaveBeenCalledOnce()
})

it('a booking that arrives late counts, though the next try is refused for it', async () => {
  const { state, book } = useConfirmation(sides[0])
  await vi.waitFor(() => expect(state.value).toBe('ready'))
  vi.mocked(outBound.book).mockRejectedValueOnce(lineBroke)
  await book()
  const refusal = new Refused({ statusCode: 400, data: { exception: ['没有待确认的数据'] } })
  vi.mocked(outBound.book).mockRejectedValueOnce(refusal)
  vi.mocked(outBound.staged).mockResolvedValue('')
  await book()
  expect(toast).toHaveBeenLastCalledWith('出库成功')
})

it('is neither called booked nor booked twice for a look that another one has overtaken', async () => {
  const { summary } = outBound
  const found = await summary()
  const { state, load, book } = useConfirmation(sides[0])
  await vi.waitFor(() => expect(state.value).toBe('ready'))
  vi.mocked(outBound.book).mockRejectedValueOnce(lineBroke)
  await book()

  const answers: (() => void)[] = []
  const late = () => new Promise<typeof found>((resolve) => answers.push(() => resolve(found)))
  vi.mocked(summary).mockImplementation(late)
  const looks = [load()]
  await Promise.resolve()
  vi.mocked(outBound.staged).mockReturnValueOnce(
    new Promise((resolve) => setTimeout(resolve, 20, staging)),
  )
  looks.push(load())
  answers[0]()
  await looks[0]
  expect(navigation.open).not.toHaveBeenCalled()

  await new Promise((resolve) => setTimeout(resolve, 30))
  vi.mocked(outBound.book)
    .mockClear()
    .mockReturnValue(new Promise(() => {}))
  void book()
  answers[1]()
  await looks[1]
  void book()
  expect(outBound.book).toHaveBeenCalledOnce()
})
