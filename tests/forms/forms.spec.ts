import { field, fillIn, photographField } from '../fillIn'
import { expect, test } from '../fixtures'
import type { server } from './server'

declare global {
  interface Window {
    server: typeof server
  }
}

test.beforeEach(({ page }) => page.goto('/tests/forms/index.html'))

test('every kind of field is filled in, wrong ones are shown, and nothing is lost on the way', async ({
  page,
}) => {
  const submit = page.getByRole('button', { name: '提交', exact: true })
  await submit.tap()
  await expect(field(page, '换表方式')).toContainText('请选择换表方式')
  await expect(field(page, '拆表底度照片')).toContainText('拆表底度需要拍照片')

  await fillIn(page, {
    换表方式: '换新表',
    水表厂家: '清源智能',
    合同编号: 'HT-2026-002',
    施工内容: '管道安装,沟槽开挖',
    换表日期: '2026-05-09',
    到场时间: '2026-05-09 08:30',
    联系电话: '13900001234',
    新表身号: '520119046',
    拆表底度: '2217',
    备注: '表盘起雾',
  })
  await page.evaluate(() => (window.server.takesPhotos = false))
  await photographField(page, '拆表底度照片')
  await submit.tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(page.getByText('有图片未上传成功，请重试或删除')).toBeVisible()

  // The phone closes an app in the background.
  await page.reload()
  await expect(page.getByText('已恢复上次未提交的内容')).toBeVisible()
  await expect(field(page, '施工内容')).toContainText('管道安装')
  await submit.tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(page.getByText('提交成功')).toBeVisible()
  expect(await page.evaluate(() => window.server.received)).toEqual([
    {
      way: '换新',
      maker: '清源',
      contract: 'HT',
      work: '管道,沟槽',
      newMeterNo: '520119046',
      oldTo: '2217',
      newTo: '0',
      phone: '13900001234',
      day: '2026-05-09',
      moment: '2026-05-09 08:30:00',
      address: '河东路88号',
      remark: '表盘起雾',
      pipe: '',
      dial: expect.stringMatching(/\.jpg$/),
      post: '',
    },
  ])
})

test('the second tap of somebody in a hurry chooses nothing from the list that the first one opened', async ({
  page,
}) => {
  await fillIn(page, { 换表方式: '换新表' })
  const maker = field(page, '水表厂家')
  const options = page.getByRole('dialog').getByRole('radio')
  await maker.getByRole('button').tap()
  await expect(page.locator('[class*=enter-active]')).toHaveCount(0)
  const { x, y } = (await options.nth(1).boundingBox())!
  await page.goBack()
  await expect(options).toHaveCount(0)
  await maker.getByRole('button').evaluate(
    async (opens: HTMLElement, [x, y]) => {
      opens.click()
      await new Promise((resolve) => setTimeout(resolve, 200))
      ;(document.elementFromPoint(x, y) as HTMLElement).click()
    },
    [x + 50, y + 26],
  )
  await options.nth(1).tap()
  await expect(maker).not.toContainText('请选择')
})

test('the second tap of somebody in a hurry changes no choice as its list leaves', async ({
  page,
}) => {
  await fillIn(page, { 换表方式: '换新表' })
  await field(page, '水表厂家').getByRole('button').tap()
  await expect(page.locator('[class*=enter-active]')).toHaveCount(0)
  const option = page.getByRole('dialog').getByRole('radio').nth(4)
  const metBySecondTap = await option.evaluate(async (option: HTMLElement) => {
    const { left, top } = option.getBoundingClientRect()
    const met = new Set<string | undefined>()
    option.click()
    while (option.isConnected) {
      await new Promise(requestAnimationFrame)
      const hit = document.elementFromPoint(left + 50, top + 26)
      met.add(hit?.closest('.option')?.textContent)
    }
    return [...met]
  })
  expect(metBySecondTap).toEqual([undefined])
})

test('a number that stands in its field gives way to the one that is typed', async ({ page }) => {
  const number = field(page, '新表底度').getByRole('textbox')
  await number.tap()
  await number.blur()
  await expect(number).toHaveValue('0')
  // Another tap sets the cursor in it, unless it comes in a hurry.
  await number.dblclick()
  await expect(number).toHaveValue('')
  await expect(async () => {
    await number.tap()
    await expect(number).toHaveValue('0', { timeout: 600 })
  }).toPass()
  await number.blur()
  await number.tap()
  await page.keyboard.type('12')
  await number.blur()
  await number.press('End')
  await page.keyboard.type('5')
  await expect(number).toHaveValue('125')

  // Nobody knows any more whether what was left there was typed or scanned.
  await fillIn(page, { 备注: '2' })
  await page.reload()
  await fillIn(page, { 备注: '只' })
  await expect(field(page, '备注').getByRole('textbox')).toHaveValue('2只')
  await number.tap()
  const press = async (keyCode: number) => {
    for (const type of ['keydown', 'keyup'])
      await number.dispatchEvent(type, { key: 'Unidentified', keyCode })
  }
  await press(0) // at the side of the phone
  await expect(number).toHaveAttribute('placeholder', '125')
  await press(229) // how many keyboards delete
  await number.blur()
  await expect(number).toHaveValue('')
})
