import type { Page } from '@playwright/test'
import { expect, test as base } from '../fixtures'
import type { SampleApp } from './app'

declare global {
  interface Window {
    sample: SampleApp
  }
}

/** A small app of sample pages over the real page stack; `run` calls into it. */
const test = base.extend<{ run: Page['evaluate'] }>({
  run: async ({ page }, use) => {
    await page.goto('/tests/navigation/index.html')
    await expect(heading(page)).toHaveText('/home')
    await use(page.evaluate.bind(page))
  },
})

const heading = (page: Page) => page.locator('.page:visible h1')
const note = (page: Page) => page.locator('.page:visible input')

test('a page keeps what was typed and its scroll while others lie on it', async ({ page, run }) => {
  await run(() => window.sample.navigation.open('/list'))
  await note(page).fill('1304')
  await page.locator('.page:visible').evaluate((element) => (element.scrollTop = 700))
  await run(() => window.sample.navigation.open('/details'))
  await run(() => window.sample.navigation.open('/form'))
  await expect(heading(page)).toHaveText('/form')
  await expect(page).toHaveTitle('Title of /form')

  await run(() => window.sample.navigation.back(2))
  await expect(heading(page)).toHaveText('/list')
  await expect(note(page)).toHaveValue('1304')
  expect(await page.locator('.page:visible').evaluate((element) => element.scrollTop)).toBe(700)
  expect(await run(() => window.sample.log)).toEqual([
    'show /home',
    'hide /home',
    'show /list',
    'hide /list',
    'show /details',
    'hide /details',
    'show /form',
    'hide /form',
    'show /list',
  ])
})

test('a query arrives as it was given', async ({ page, run }) => {
  const query = {
    mark: '100% & #3 = ?',
    name: '青石巷',
    row: '{"a":["b c+d"]}',
    count: 7,
    none: null,
  }
  await run((given) => window.sample.navigation.open('/details', given), query)
  const arrived = { mark: query.mark, name: query.name, row: query.row, count: '7' }
  await expect(page.locator('.page:visible pre')).toHaveText(JSON.stringify(arrived))
  await page.reload()
  await expect(page.locator('.page:visible pre')).toHaveText(JSON.stringify(arrived))
})

test('a tab switch empties the stack and keeps the tabs, a relaunch makes all anew', async ({
  page,
  run,
}) => {
  await note(page).fill('kept')
  await run(() => window.sample.navigation.open('/list'))
  await run(() => window.sample.navigation.switchTab('/work'))
  await expect(heading(page)).toHaveText('/work')
  await run(() => window.sample.navigation.back())
  await expect(heading(page)).toHaveText('/work')
  await run(() => window.sample.navigation.switchTab('/home'))
  await expect(note(page)).toHaveValue('kept')

  await run(() => window.sample.navigation.open('/list'))
  await run(() => window.sample.navigation.relaunch('/home'))
  await expect(note(page)).toHaveValue('')
  await expect(page.locator('.page')).toHaveCount(1)
  await page.goBack()
  expect(page.url(), 'the back key leaves the app').toBe('about:blank')
})

test('the forward key leads to nothing from before a relaunch', async ({ page, run }) => {
  for (const address of ['/list', '/details'])
    await run((to) => window.sample.navigation.open(to), address)
  await run(() => window.sample.navigation.back(2))
  await run(() => window.sample.navigation.relaunch('/home'))
  await run(() => window.sample.navigation.switchTab('/work'))
  for (let times = 0; times < 2; times++) {
    await run(() => history.forward())
    await page.waitForTimeout(300)
    await expect(heading(page)).toHaveText('/work')
  }
  await run(() => window.sample.navigation.open('/form'))
  await page.goBack()
  await expect(heading(page)).toHaveText('/work')
  await page.goBack()
  expect(page.url(), 'the back key leaves the app').toBe('about:blank')
})

test('neither key leads to a page from before a restart', async ({ page, run }) => {
  for (const address of ['/list', '/details', '/form'])
    await run((to) => window.sample.navigation.open(to), address)
  await run(() => window.sample.navigation.back())
  await run(() => void window.sample.restart())
  await expect(heading(page)).toHaveText('/home')
  await run(() => history.forward())
  await page.waitForTimeout(300)
  await expect(heading(page)).toHaveText('/home')
  await page.goBack()
  expect(page.url(), 'the back key leaves the app').toBe('about:blank')
})

test('a page that cannot be opened leaves the current one', async ({ page, run }) => {
  await run(() => window.sample.navigation.open('/list'))
  const refusals = await run(async () => {
    const { open, redirect, relaunch, switchTab } = window.sample.navigation
    const moves = {
      'open an unknown page': () => open('/nowhere'),
      'open a page without a file': () => open('/planned'),
      'open a tab': () => open('/work'),
      'open without a network': () => open('/broken'),
      'redirect to an unknown page': () => redirect('/nowhere'),
      'relaunch an unknown page': () => relaunch('/nowhere'),
      'switch to no tab': () => switchTab('/details'),
    }
    const reasons: Record<string, string> = {}
    for (const [name, move] of Object.entries(moves)) {
      reasons[name] = await move().then(
        () => 'opened',
        (error) => error.reason,
      )
    }
    return reasons
  })
  expect(refusals).toEqual({
    'open an unknown page': 'unknown',
    'open a page without a file': 'unknown',
    'open a tab': 'tab',
    'open without a network': 'not loaded',
    'redirect to an unknown page': 'unknown',
    'relaunch an unknown page': 'unknown',
    'switch to no tab': 'not a tab',
  })
  const told = await run(() => window.sample.log.filter((line) => line.startsWith('missing')))
  expect(told).toEqual([
    'missing /nowhere',
    'missing /planned',
    'missing /nowhere',
    'missing /nowhere',
  ])
  await expect(heading(page)).toHaveText('/list')
  await run(() => window.sample.navigation.back())
  await expect(heading(page)).toHaveText('/home')
})

test('nobody has to wait for a page that does not load', async ({ page, run }) => {
  const openStuck = () =>
    run(() => window.sample.navigation.open('/stuck').catch((error) => error.reason))

  await run(() => window.sample.navigation.open('/list'))
  const leftByKey = openStuck()
  await page.goBack()
  expect(await leftByKey).toBe('left')
  await expect(heading(page)).toHaveText('/home')

  const leftByTab = openStuck()
  await run(() => window.sample.navigation.switchTab('/work'))
  expect(await leftByTab).toBe('left')
  await expect(heading(page)).toHaveText('/work')
})

test('a result reaches the page that asked, also through a redirect', async ({ page, run }) => {
  const result = run(() => window.sample.navigation.openForResult('/list'))
  await expect(heading(page)).toHaveText('/list')
  await run(() => window.sample.navigation.redirect('/details'))
  await run(() => window.sample.navigation.open('/form'))
  await run(() => window.sample.navigation.back(2, { chosen: 7 }))
  expect(await result).toEqual({ chosen: 7 })

  const none = run(() => window.sample.navigation.openForResult('/list'))
  await expect(heading(page)).toHaveText('/list')
  await page.goBack()
  expect(await none).toBeUndefined()
})

test('two quick taps open a page once', async ({ page, run }) => {
  await run(async () => {
    const { open } = window.sample.navigation
    await Promise.all([open('/list'), open('/list')])
  })
  await run(() => window.sample.navigation.back())
  await expect(heading(page)).toHaveText('/home')
})

test('the second of two quick taps presses nothing on the new page', async ({ page, run }) => {
  const pressesPage = await run(async () => {
    const { x, y } = document.querySelector('input')!.getBoundingClientRect()
    await window.sample.navigation.open('/list')
    await new Promise(requestAnimationFrame)
    return Boolean(document.elementFromPoint(x + 5, y + 5)?.closest('.page'))
  })
  expect(pressesPage).toBe(false)
  await note(page).click()
  await expect(note(page)).toBeFocused()
})

test('after a reload the pages below are still there', async ({ page, run }) => {
  await run(() => window.sample.navigation.open('/list', { book: '010203' }))
  await run(() => window.sample.navigation.open('/details'))
  await page.reload()
  await expect(heading(page)).toHaveText('/details')
  await page.goBack()
  await expect(heading(page)).toHaveText('/list')
  await expect(page.locator('.page:visible pre')).toHaveText('{"book":"010203"}')
  await page.evaluate(() => window.sample.navigation.switchTab('/work'))
  await page.goBack()
  expect(page.url()).toBe('about:blank')
})

test('addresses typed one after the other lie on each other', async ({ page, run }) => {
  const app = await run(() => location.pathname)
  const typed = ['/list', '/details', '/form']
  for (const address of typed) await page.goto(`${app}#${address}`)
  for (const address of typed.reverse()) {
    await expect(heading(page)).toHaveText(address)
    await page.goBack()
  }
  await expect(heading(page)).toHaveText('/home')
})

for (const below of ['/home', '/list'])
  test(`an address typed while ${below} asks something is shown without the question`, async ({
    page,
    run,
  }) => {
    if (below === '/list') await run(() => window.sample.navigation.open('/list'))
    const answer = run(async () => {
      const { dialogs, navigation } = window.sample
      const here = navigation.current()
      const agreed = await dialogs.confirm({ content: '确定上传？' })
      // Who doesn't agree goes back, unless he went on.
      if (!agreed && navigation.current() === here) await navigation.back()
      return agreed
    })
    await expect(page.getByRole('dialog')).toBeVisible()
    await run(() => void (location.hash = '/form'))
    expect(await answer).toBe(false)
    await expect(heading(page)).toHaveText('/form')
    await expect(page.getByRole('dialog')).toBeHidden()
    await page.goBack()
    await expect(heading(page)).toHaveText(below)
  })

test('an address typed while the back key puts something away is shown', async ({ page, run }) => {
  await run(() => window.sample.navigation.open('/list'))
  const answer = run(() => window.sample.dialogs.confirm({ content: '确定上传？' }))
  await expect(page.getByRole('dialog')).toBeVisible()
  await run(() => {
    const go = history.go.bind(history)
    // The app is on its way back to the page that stays.
    history.go = (steps) => {
      go(steps)
      location.hash = '/form'
    }
    history.back()
  })
  expect(await answer).toBe(false)
  await expect(heading(page)).toHaveText('/form')
  await page.goBack()
  await expect(heading(page)).not.toHaveText('/form')
})

test('the back key asks what lies on top first', async ({ page, run }) => {
  await run(() => window.sample.navigation.open('/list'))
  const answer = run(() => window.sample.dialogs.confirm({ content: '确定上传？' }))
  await expect(page.getByRole('dialog')).toContainText('确定上传？')
  await page.goBack()
  expect(await answer).toBe(false)
  await expect(page.getByRole('dialog')).toBeHidden()

  await run(() => void (window.sample.keepPage = true))
  await page.goBack()
  await expect(heading(page)).toHaveText('/list')
  await run(() => void (window.sample.keepPage = false))
  await page.goBack()
  await expect(heading(page)).toHaveText('/home')
})

test('a question over the camera is closed before that', async ({ page, run }) => {
  await run(() => {
    const { showOver } = window.sample
    void showOver(() => '取景框', Object)
  })
  const answer = run(() => window.sample.dialogs.confirm({ content: '切换工号？' }))
  await expect(page.getByRole('dialog')).toContainText('切换工号？')
  await page.goBack()
  await expect(page.getByRole('dialog')).toBeHidden()
  expect(await answer).toBe(false)
  await expect(page.getByText('取景框')).toBeVisible()
  await page.goBack()
  await expect(page.getByText('取景框')).toBeHidden()
})

test('on the lowest page the back key closes what is open before it leaves the app', async ({
  page,
  run,
}) => {
  const ask = () => run(() => window.sample.dialogs.confirm({ content: '确定退出？' }))
  const question = page.getByRole('dialog')
  for (let times = 0; times < 2; times++) {
    const answer = ask()
    await expect(question).toBeVisible()
    await page.goBack()
    expect(await answer).toBe(false)
    await expect(question).toBeHidden()
    await expect(heading(page)).toHaveText('/home')
  }

  const confirmed = ask()
  await question.getByRole('button', { name: '确定' }).click()
  expect(await confirmed).toBe(true)
  await run(() => window.sample.navigation.open('/list'))
  await page.goBack()
  await expect(heading(page)).toHaveText('/home')
  await run(() => window.sample.navigation.switchTab('/work'))
  await page.goBack()
  expect(page.url(), 'nothing is open any more').toBe('about:blank')
})

for (const back of ['back', 'redirect', 'switchTab'] as const)
  test(`the back key closes what lies over the lowest page after a ${back}`, async ({
    page,
    run,
  }) => {
    if (back !== 'redirect') await run(() => window.sample.navigation.open('/list'))
    const answer = run(() => window.sample.dialogs.confirm({ content: '照片未上传' }))
    await expect(page.getByRole('dialog')).toBeVisible()
    const way = { back: '/home', redirect: '/form', switchTab: '/work' }[back]
    await page.evaluate(
      ([move, to]) => {
        const { navigation } = window.sample
        return move === 'back' ? navigation.back() : navigation[move](to)
      },
      [back, way] as const,
    )
    await expect(heading(page)).toHaveText(way)
    await page.goBack()
    expect(await answer).toBe(false)
    await expect(heading(page)).toHaveText(way)
  })

test('a relaunch closes what the pages left open', async ({ page, run }) => {
  await run(() => window.sample.navigation.open('/list'))
  const answer = run(async () => {
    const { dialogs, navigation } = window.sample
    const asking = navigation.current()
    dialogs.showLoading('上传中')
    const remark = await dialogs.prompt({ title: '备注' })
    return { remark, isLeft: navigation.current() !== asking }
  })
  await expect(page.getByText('上传中')).toBeVisible()
  await run(() => window.sample.navigation.relaunch('/home'))
  expect(await answer).toEqual({ remark: undefined, isLeft: true })
  await expect(page.getByText('上传中')).toBeHidden()
  await note(page).click()
  await expect(note(page)).toBeFocused()
})

test('a loading sign stays with the page that it belongs to', async ({ page, run }) => {
  const sign = page.getByText('正在提交')
  await run(async () => {
    await window.sample.navigation.open('/form')
    window.sample.dialogs.showLoading('正在提交')
  })
  await expect(sign).toBeVisible()
  await page.goBack()
  await expect(sign).toBeHidden()
  await note(page).tap()
  await page.keyboard.type('1304')
  await expect(note(page)).toHaveValue('1304')
})
