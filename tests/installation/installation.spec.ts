import type { Locator, Page, Route } from '@playwright/test'
import { field, fillIn, photographField } from '../fillIn'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import {
  dialog,
  downloadCodes,
  goOffline,
  row,
  rows,
  screen,
  signIn,
  tap,
  tapTwice,
} from '../steps'

/** From the menu of the page with this title. */
const choose = async (page: Page, title: string, entry: string) => {
  await tap(screen(page, title), '菜单')
  await tap(page, entry)
}

async function agree(page: Page, button: string) {
  await tap(page, button)
  await tapTwice(page, '确定')
}

async function build(page: Page, owner: string, meterNo: string) {
  await row(page, owner).tap()
  await fillIn(page, { 新表身号: meterNo })
  await photographField(page, '图片')
  await agree(page, '提交')
  await expect(screen(page, '报装任务列表')).toBeVisible()
  await expect(row(page, owner)).toBeHidden()
}

/** Once another row comes to this one's place, a finger that was on its way here taps there. */
const tapTooLate = (row: Locator) =>
  row.evaluateHandle((card) => {
    const { x, y } = card.getBoundingClientRect()
    const isTapped = new Promise<void>((tapped) =>
      new MutationObserver((_, change) => {
        change.disconnect()
        document
          .elementFromPoint(x + 9, y + 9)!
          .dispatchEvent(new Event('click', { bubbles: true }))
        setTimeout(tapped, 500) // time for a page to open
      }).observe(card, { subtree: true, childList: true, characterData: true }),
    )
    return { isTapped }
  })

/** What has to be filled in of each kind of process record. */
const records = {
  查勘信息: { 查勘项目: '水压', 查勘结论: '具备条件' },
  批表信息: { 数量: '3', 用水类别: '居民生活', 水表口径: 'DN20' },
  验收信息: { 验收部门: '营业厅', 验收项目: '水表', 验收结论: '合格' },
  施工信息: { 施工单位: '表务安装队', 总数量: '3' },
  施工单位信息: { 施工单位: '河东安装公司' },
}

test('households are built and accepted, their bill is noted, delayed and handed on', async ({
  page,
  servers,
}) => {
  const bodies = async (endpoint: string) =>
    (await servers.received(endpoint)).map(({ body }: { body: object }) => body)
  await signIn(page)
  await downloadCodes(page)

  await page.goto('/?on=speciallication#/pages/data/datalist')
  await servers.fail('getAPPForm', { status: 500 })
  await servers.fail('getUserWaterList', { hang: true })
  await row(page, '工程施工').tap()
  await tap(page, '处理')
  for (const [kind, answers] of Object.entries(records)) {
    await choose(page, '提交详情', kind)
    await fillIn(page, answers)
    await agree(page, '保存')
  }
  await choose(page, '提交详情', '施工信息')
  await choose(page, '施工信息', '施工信息列表')
  await row(page, '总数量：3').tap()
  await field(page, '总数量').getByRole('textbox').tap()
  await page.keyboard.type('4')
  await agree(page, '保存')
  await expect(row(page, '总数量：4')).toBeVisible()
  for (const back of ['施工信息', '提交详情']) {
    await tap(page, '返回')
    await expect(screen(page, back)).toBeVisible()
  }
  await choose(page, '提交详情', '查勘信息')
  await choose(page, '查勘信息', '查勘信息列表')
  await row(page, '水压').tap()
  await fillIn(page, { 查勘结论: '需整改' })
  await agree(page, '保存')
  await expect(row(page, '需整改')).toBeVisible()
  for (const back of ['查勘信息', '提交详情', '任务详情']) {
    await tap(page, '返回')
    await expect(screen(page, back)).toBeVisible()
  }

  await choose(page, '任务详情', '特殊申请')
  await fillIn(page, { 业务类型: '单据延期', 申请原因: '路面结冰' })
  await agree(page, '提交数据')
  await expect(screen(page, '任务详情')).toBeVisible()
  expect(await bodies('saveDelayed')).toMatchObject([{ verifiertype: '1' }])

  await choose(page, '任务详情', '重新查询施工列表')
  await tap(screen(page, '任务详情'), '施工列表')
  const owner = await row(page).locator('.name').innerText()
  await build(page, owner, '520119046')
  await tap(page, '返回')
  await choose(page, '任务详情', '施工完成列表')
  await expect(screen(page, '报装任务完成列表 1/3')).toBeVisible()
  await row(page, owner).tap()
  await fillIn(page, { 新表起度: '2' })
  await agree(page, '修改提交')
  await row(page, owner).waitFor()
  expect(await bodies('updateProjectData')).toMatchObject([
    { meterno: '520119046', newdegree: '0', ifvalidbsh: 1 },
    { meterno: '520119046', newdegree: '2', ifvalidbsh: 0 },
  ])
  await tap(page, '提交到下一节点')
  await expect(screen(page, '任务列表')).toBeVisible()
  expect(await bodies('dealBill')).toMatchObject([{ dealresult: '1', dealremark: '同意' }])

  await tap(page, '请选择查询条件')
  await page.getByLabel('流程查询').tap()
  await dialog(page).getByText('新装用户').tap()
  await tap(page, '搜索')
  await row(page, '工程验收').tap()
  await choose(page, '任务详情', '验表列表')
  const accepted = await row(page).locator('.name').innerText()
  await row(page).tap()
  await tap(page, '不合格')
  await tap(dialog(page, '确定验收不合格？'), '取消')
  await agree(page, '合格')
  await expect(screen(page, '验收任务列表')).toBeVisible()
  await expect(row(page, accepted)).toBeHidden()

  await page.goto('/#/pages/data/dpackage/delayList')
  await row(page).tap()
  await fillIn(page, { 审批内容: '同意延期' })
  await agree(page, '提交数据')
  await expect(page.getByText('提交成功')).toBeVisible()
  expect(await bodies('updateDelayedById')).toMatchObject([{ state: '1', applyinfo: '路面结冰' }])
})

test('a household whose form is left while it is sent is built once', async ({ page, servers }) => {
  await openApp(page)
  await page.goto('/#/pages/data/datalist')
  await row(page, '工程施工').tap()
  await tap(screen(page, '任务详情'), '施工列表')
  await row(page).waitFor()
  const owners = await rows(page).locator('.name').allInnerTexts()
  for (const [at, comesBack] of [true, false].entries()) {
    await row(page, owners[at]).tap()
    await fillIn(page, { 新表身号: `52011905${at}` })
    await photographField(page, '图片')
    let answer = () => {}
    const isAnswered = new Promise<void>((resolve) => (answer = resolve))
    const hold = async (route: Route) => {
      await isAnswered
      await route.continue()
    }
    await page.route('**/updateProjectData', hold, { times: 1 })
    const isSent = page.waitForRequest('**/updateProjectData')
    await agree(page, '提交')
    await isSent
    await page.goBack()
    if (comesBack) {
      await row(page, owners[at]).tap()
      await expect(page.getByText('上次的提交还在发送，请稍候')).toBeVisible()
      answer()
    } else {
      await row(page, owners[at]).tap({ trial: true }) // nothing covers it any more
      const finger = await tapTooLate(row(page, owners[at]))
      answer()
      await finger.evaluate(({ isTapped }) => isTapped)
    }
    await expect(row(page, owners[at])).toBeHidden()
    await expect(screen(page, '报装任务列表')).toBeVisible()
  }
  expect(await servers.received('updateProjectData')).toHaveLength(2)
})

test('another flow takes the chosen step with it, also one of the same name', async ({ page }) => {
  await openApp(page)
  await page.goto('/#/pages/data/dmeter/techQuery')
  await tap(page, '请选择查询条件')
  const pick = async (field: string, option: string) => {
    await page.getByLabel(field).tap()
    await dialog(page).getByText(option, { exact: true }).tap()
  }
  await pick('流程名称', '新装用户')
  await pick('流程节点', '受理')
  await pick('流程名称', '过户')
  await expect(page.getByLabel('流程节点')).toHaveText('请选择流程节点')
})

test('a household has one record on a phone that keeps bills, whichever list leads to it', async ({
  page,
  servers,
}) => {
  const toBuild = async (list: string) => {
    await page.goto(`/?on=isShowAgency#/pages/data/${list}`)
    if (list === 'dmeter/techQuery') {
      await tap(screen(page, '流程查询'), '请选择查询条件')
      await tap(screen(page, '流程查询'), '查询')
    }
    await row(page, '工程施工').waitFor()
    await expect(page.getByText('未下载')).toHaveCount(0, { timeout: 150_000 })
    await row(page, '工程施工').tap()
    await tap(screen(page, '任务详情'), '施工列表')
    await row(page).waitFor()
  }
  await signIn(page)
  await downloadCodes(page)
  await toBuild('datalist')
  const [kept, other] = await rows(page).locator('.name').allInnerTexts()
  await build(page, kept, '520119040')

  const meter = { 水表厂家: '恒流水表', 水表类型: '超声波表', 水表型号: 'LXS-15E' }
  const lists = ['packageList', 'dmeter/techQuery']
  for (const [at, list] of lists.entries()) {
    await toBuild(list)
    await expect(row(page, kept)).toContainText('未上传')
    await row(page, kept).tap()
    await fillIn(page, { ...meter, 新表身号: `52011904${at + 1}` })
    await agree(page, '保存')
    await expect(screen(page, '报装任务列表')).toBeVisible()
  }
  await build(page, other, '520119049')
  await toBuild('datalist')
  await expect(row(page, other)).toBeHidden()

  await page.goto('/?on=isShowAgency#/pages/business/bnetcopy/uploadDate')
  await agree(page, '报装上传')
  await expect(page.getByText('上传完毕')).toBeVisible()
  const sent = async (endpoint: string) =>
    (await servers.received(endpoint))
      .flatMap(({ body }: { body: object }) => body)
      .map(({ meterno }: { meterno: string }) => meterno)
  expect(await sent('batchUpdateProjectData')).toEqual(['520119042'])
  expect(await sent('updateProjectData')).toEqual(['520119049'])
})

test.describe('without a network', () => {
  test.use({ serviceWorkers: 'allow' })

  test('households are built and corrected, and sent in one go but for those that fail', async ({
    page,
    context,
    servers,
  }) => {
    await signIn(page)
    await downloadCodes(page)
    await page.goto('/?on=isShowAgency#/pages/data/datalist')
    await row(page, '工程施工').waitFor()
    await expect(page.getByText('未下载')).toHaveCount(0, { timeout: 150_000 })
    await goOffline(page)

    await row(page, '工程施工').tap()
    await tap(screen(page, '任务详情'), '施工列表')
    const households = rows(page, '户号')
    await expect(households).toHaveCount(3)
    const owners = await households.locator('.name').allInnerTexts()
    const numbers = (await households.allInnerTexts()).map((text) => /K\d+/.exec(text)?.[0] ?? '')
    for (const [at, owner] of owners.entries()) await build(page, owner, `52011904${at}`)

    await tap(page, '返回')
    await tap(page, '返回')
    await row(page, '工程施工').tap()
    await choose(page, '任务详情', '施工未上传列表')
    await row(page, owners[0]).tap()
    const meter = { 水表厂家: '恒流水表', 水表类型: '超声波表', 水表型号: 'LXS-15E' }
    await fillIn(page, { 新表身号: '520119049', ...meter })
    await agree(page, '保存')
    await expect(page.getByText('本地缓存成功')).toBeVisible()

    await context.setOffline(false)
    await page.goto('/?on=isShowAgency#/pages/business/bnetcopy/uploadDate')
    await servers.fail('upload', { refuse: [numbers[1]], msg: '照片过大' })
    await servers.fail('batchUpdateProjectData', { refuse: [numbers[2]], msg: '表身号已被使用' })
    await agree(page, '报装上传')
    const told = dialog(page, '上传终止，请检查数据重新上传')
    await expect(told).toContainText(`${owners[1]}（照片过大）`)
    await expect(told).toContainText(`${owners[2]}（表身号已被使用）`)
    const meters = async () =>
      (await servers.received('batchUpdateProjectData')).flatMap(
        ({ body }: { body: { meterno: string }[] }) => body.map(({ meterno }) => meterno),
      )
    expect(await meters()).toEqual(['520119049'])

    await tap(told, '确定')
    await agree(page, '报装上传')
    await expect(page.getByText('上传完毕')).toBeVisible()
    expect((await meters()).toSorted()).toEqual(['520119041', '520119042', '520119049'])
    expect(await servers.received('upload')).toHaveLength(3)
  })
})
