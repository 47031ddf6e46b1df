import { ref } from 'vue'
import {
  querySalaryTotal,
  querySheetNoList,
  queryUserList,
  type SheetSalary,
  type UserSalary,
} from '@/api/salary'
import { number, text } from '@/common/stored'
import { answerOf, NOTHING_FOUND, type List } from '@/engines/lists'

const paging = { size: 20, more: 'next' } as const

/** What the reader earns by each of his meter books, and in all. */
export function paidBooks() {
  const total = ref('')

  async function loadTotal() {
    const reply = await querySalaryTotal().catch(() => undefined)
    total.value = text(reply?.data?.[0]?.salaryTotal) || total.value
  }

  const list: List<SheetSalary, 'sheetNo'> = {
    ...paging,
    search: { fields: [{ name: 'sheetNo', label: '表册号' }], focused: true },
    async load({ searched, page, size }) {
      const reply = await querySheetNoList({ sheetNo: '', ...searched, page, pageNum: size })
      const answer = answerOf(reply, '无查询结果,请确认查询条件!')
      if (answer.rows.length) void loadTotal()
      return answer
    },
    card: (book) => ({
      progress: {
        done: number(book.endSalaryCount),
        of: number(book.endSalaryCount) + number(book.unSalaryCount),
      },
      nameLabel: '表册名:',
      name: text(book.sheetName),
      lines: [{ label: '表册号:', value: text(book.sheetCode) }],
      result: [
        { label: '已抄户:', value: text(book.endSalaryCount) },
        { label: '未抄户:', value: text(book.unSalaryCount) },
        { label: '薪酬合计:', value: text(book.salaryTotal), accent: true },
      ],
    }),
    opens: ({ sheetNo }) => ({
      page: '/pages/salary/salaryUserList',
      query: { sheeNo: sheetNo },
    }),
  }
  return { list, total }
}

/** What he earns by each customer of a book. */
export const paidCustomers = (sheetNo = ''): List<UserSalary, 'clientId'> => ({
  ...paging,
  search: {
    fields: [{ name: 'clientId', label: '户号', placeholder: '户号查询' }],
    focused: true,
  },
  load: async ({ searched, page, size }) =>
    answerOf(
      await queryUserList({ sheetNo, clientId: '', ...searched, page, pageNum: size }),
      NOTHING_FOUND,
    ),
  card: (customer) => ({
    name: text(customer.clientName),
    tags: [
      text(customer.copyMark) === '0'
        ? { text: '未抄表', kind: 'accent' }
        : { text: '已抄表', kind: 'ok' },
    ],
    lines: [
      { label: '地址:', value: text(customer.address), wide: true },
      { label: '户号:', value: text(customer.clientId) },
      { label: '薪酬:', value: text(customer.salary), strong: true },
    ],
  }),
  opens: ({ clientId }) => ({ page: '/pages/data/details', query: { clientId } }),
})
