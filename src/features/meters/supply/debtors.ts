import { onUnmounted, ref, shallowRef } from 'vue'
import { getFeeListArray, type ArrearsRow } from '@/api/arrears'
import { getSheetList, type Sheet } from '@/api/copy'
import { stopAfterUpload, type ArrearsSupply } from '@/api/waterSupply'
import { complain } from '@/common/problemText'
import { text } from '@/common/stored'
import type { Option } from '@/engines/forms'
import {
  NOTHING_FOUND,
  NOTHING_ASKED,
  answerOf,
  useList,
  type CardLine,
  type List,
} from '@/engines/lists'
import { accepted } from '@/http/mis'
import { confirm, toast } from '@/platform/dialogs'
import { storedText } from '@/platform/storage'
import { countedDown } from './countdown'
import { optionNamed, ways } from './reports'

interface Deed {
  verb: string
  feeStatus: '0' | '3'
  syscode: ArrearsSupply['syscode']
  /** The user says in which way. */
  hasWay?: boolean
}

export const stopping: Deed = { verb: '停水', feeStatus: '0', syscode: 1, hasWay: true }
export const restoring: Deed = { verb: '复水', feeStatus: '3', syscode: 3 }

/** Seconds since some rows came. */
function useClock() {
  const passed = ref(0)
  let start = Date.now()
  const clock = setInterval(() => (passed.value = Math.floor((Date.now() - start) / 1000)), 1000)
  onUnmounted(() => clearInterval(clock))
  return {
    passed,
    begin() {
      start = Date.now()
      passed.value = 0
    },
  }
}

const stopQuestion = (debtors: readonly ArrearsRow[]) =>
  `确定停水${debtors.length}户？\n${debtors.map(({ clientName, clientId }) => text(clientName) || clientId).join('、')}`

/** Who owes for two meters has a row for each, but only one supply. */
const customersIn = (rows: readonly ArrearsRow[]) => [
  ...new Map(rows.map((row) => [text(row.clientId), row])).values(),
]

/** Customers who owe, many of whom can be shut off, or be given water again, at once. */
export function useDebtors({ feeStatus, syscode, hasWay }: Deed) {
  const way = ref<Option | undefined>(optionNamed(ways(), '锁阀'))
  const busy = ref(false)
  const books = shallowRef<Sheet[]>([])
  const { passed, begin } = useClock()

  getSheetList({ sheetNo: '', copyUser: storedText('userno'), taskType: '1' }).then(
    (found) => (books.value = found),
    () => {}, // The number of a book can be typed.
  )
  const bookOptions = () =>
    books.value.map(({ sheeNo, sheetName }) => ({
      text: `${sheeNo}(${sheetName})`,
      value: sheeNo,
    }))

  const left = ({ djs }: ArrearsRow): CardLine[] =>
    hasWay ? [] : [{ label: '复水倒计时:', value: countedDown(text(djs), passed.value), red: true }]

  /** What is seldom needed to choose a customer. */
  const details = ({ linkPhone, meteraddress, waterPriceForm }: ArrearsRow): CardLine[] => [
    { label: '用户电话：', value: text(linkPhone) },
    { label: '装表地址：', value: text(meteraddress), wide: true },
    ...(hasWay ? [{ label: '水价组成：', value: text(waterPriceForm), wide: true }] : []),
  ]

  const list: List<ArrearsRow, 'clientId' | 'sheetNo'> = {
    loads: 'searched',
    async load({ searched }) {
      if (!searched) return { rows: [], says: NOTHING_ASKED }
      const answer = answerOf(await getFeeListArray({ feeStatus, ...searched }), NOTHING_FOUND)
      state.chosen.clear()
      begin()
      return answer
    },
    search: {
      oneAtATime: true,
      focused: true,
      refuses: (searched) => !Object.keys(searched).length && NOTHING_ASKED,
      fields: [
        { name: 'clientId', label: '户号', placeholder: '请输入信息' },
        {
          name: 'sheetNo',
          label: '表册号',
          placeholder: '请输入信息',
          typed: true, // the book of a colleague isn't offered
          get options() {
            return books.value.length ? bookOptions : undefined
          },
        },
      ],
    },
    chooses: { id: ({ clientId }) => clientId },
    card: (row) => ({
      name: text(row.clientName),
      tags: row.isstopwater
        ? [
            {
              text: text(row.isstopwater),
              kind: row.isstopwater === '已停水' ? 'bad' : 'ok',
            },
          ]
        : [],
      lines: [
        { label: '用户户号：', value: text(row.clientId) },
        { label: '欠费：', value: text(row.money), red: true },
        ...left(row),
        { label: '用户地址：', value: text(row.address), wide: true },
      ],
    }),
  }
  const state = useList(list)

  async function run(): Promise<void> {
    const chosen = customersIn(state.chosen.rows.value)
    if (busy.value) return
    if (!chosen.length) return toast('请选择用户')
    if (hasWay && !way.value) return toast('请选择停水方式')
    busy.value = true
    try {
      const stopWay = hasWay ? way.value!.value : undefined
      if (hasWay && !(await confirm({ title: '提示', content: stopQuestion(chosen) }))) return
      await accepted(
        stopAfterUpload(chosen.map(({ clientId }) => ({ clientId, syscode, stopWay }))),
      )
      await state.reload()
      toast('操作成功')
    } catch (error) {
      complain(error)
    } finally {
      busy.value = false
    }
  }

  return { state, details, way, busy, run }
}
