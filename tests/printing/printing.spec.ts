import { expect, test } from '../fixtures'
import { fakePrinter } from '../fakePrinter'
import { sql } from '../phoneDatabase'
import { openApp } from '../openApp'
import { dialog, key, tap } from '../steps'

const task = {
  clientId: '3100456',
  clientName: '青石巷便民早餐店',
  address: '青石巷12号 A&B #2',
  preTo: '1286',
  thisTO: '1304',
  byyl: 18,
}
const fee = { thisFee: '62.10', totalBalance: '0', historyFee: '86.40', totalAmount: '148.50' }

test('a notice that breaks off is printed again as a whole', async ({ page }) => {
  const printer = await fakePrinter(page)
  await openApp(page)
  const query = { userData: JSON.stringify(task), costsList: JSON.stringify(fee) }
  const pairs = Object.entries(query).map(([name, value]) => `${name}=${encodeURIComponent(value)}`)
  await page.goto(`/#/pages/data/print/userPrintDetail?${pairs.join('&')}`)
  await expect(page.getByText(task.address)).toBeVisible()

  const print = key(page, '打印')
  await page.getByRole('button', { name: '打印小票' }).click()
  await print.click()
  await expect(page.getByText('请链接蓝牙！')).toBeVisible()

  await page.getByRole('button', { name: '选择打印机' }).click()
  await expect(page.getByText('已连接')).toBeVisible()
  await printer.set({ holds: 150 })
  await print.click()
  const question = (problem: string) => dialog(page, problem)
  const again = { name: '重新打印' }
  await expect(question('打印机断开了，通知单没有打印完整')).toBeVisible()
  expect(await printer.paper()).not.toContain('应缴水费合计')

  await question('打印机断开了').getByRole('button', again).click()
  await question('没有连上打印机').waitFor()
  await printer.set({ on: true })
  await question('没有连上打印机').getByRole('button', again).click()
  await expect(print).toBeHidden()
  expect(await printer.paper()).toMatch(
    /Halvenor市供水.*青石巷12号 A&B #2.*148\.50.*抄表员联系电话：\r\n$/s,
  )
})

test('the printer chosen once is connected when a page opens, and prints a test', async ({
  page,
}) => {
  const printer = await fakePrinter(page)
  await openApp(page)
  await page.goto('/#/pages/data/dnetcopy/index')
  await page.getByRole('button', { name: '打开蓝牙' }).click()
  await expect(page.getByText('已连接')).toBeVisible()

  await page.reload()
  await page.getByRole('button', { name: '打印测试' }).click()
  await expect.poll(printer.paper).toMatch(/^\*+水费打印通知单\*+\r\n葡萄树.*\*\r\n\r\n$/s)

  await page.getByRole('button', { name: '关闭蓝牙' }).click()
  await expect(page.getByRole('button', { name: '打印测试' })).toBeHidden()

  await page.goto('/#/pages/data/print/userPrintDetail')
  const print = page.getByRole('button', { name: '打印小票' })
  await print.waitFor()
  await page.reload()
  await print.click()
  await expect(page.getByText('已连接')).toBeVisible()
})

test('the reading page shows the fee and prints it, with a network and without', async ({
  page,
  context,
}) => {
  const printer = await fakePrinter(page)
  await openApp(page, '青石巷水厂宿舍')

  const read = `update tb_task set finished = 1, isupload = 1, thisTO = '4000', byyl = 12,
    thiswaterfee = '41.40', thisCopyDate = '2027-01-01 08:00:00' returning clientId`
  const [[clientId]] = await sql(page, read)
  await page.goto(`/#/pages/data/meterDetail/index?clientId=${clientId}&sheetNo=010201`)

  const notice = page.getByRole('dialog', { name: '水费通知单' })
  const printers = page.getByRole('dialog', { name: '蓝牙列表' })
  const showNotice = async () => {
    await page.getByRole('button', { name: '菜单' }).click()
    await page.getByRole('button', { name: '打印水费清单' }).click()
    await notice.waitFor()
  }

  await showNotice()
  await tap(notice, '打印')
  await tap(printers, '选择打印机')
  await expect(printers.getByText('已连接')).toBeVisible()
  await tap(printers, '打印')
  await expect(notice).toBeHidden()
  expect(await printer.paper()).toContain('应缴水费合计:')

  await context.setOffline(true)
  await showNotice()
  await expect(page.getByText('(离线)')).toBeVisible()
  await tap(notice, '打印')
  await tap(printers, '打印')
  await expect(notice).toBeHidden()
  expect(await printer.paper()).toMatch(/本期水费:[\d.]+ 元\r\n/)
})
