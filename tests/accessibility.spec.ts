import { createRequire } from 'node:module'
import type { Page } from '@playwright/test'
import type { AxeResults, ImpactValue } from 'axe-core'
import { expect, test } from './fixtures'
import { openApp } from './openApp'
import { customer } from './steps'

type Opened = (page: Page) => Promise<unknown>

const button = (name: string) => (page: Page) =>
  page.getByRole('button', { name }).filter({ visible: true }).first().click()

/** A page, and what is to be open on it. A later page is a line of its own. */
const pages: [address: string, open?: Opened][] = [
  ['newPages/home/index'],
  ['newPages/business/index'],
  ['newPages/unfinished/index'],
  ['newPages/mine/index'],
  ['newPages/newSearch/index'],
  ['newPages/notice/index'],
  ['user/systemSetting'],
  ['user/systemSetting', button('删除本地缓存照片')],
  ['user/changePassword'],
  ['user/changePassword', button('确认修改')],
  ['user/waterStandard'],
  ['user/user'],
  ['data/dataExtract', button('展开')],
  ['data/dataExtract', button('下载')],
  ['data/downloadDictornary'],
  ['data/copyMeterInformation'],
  ['data/copyMeterList?sheetNo=010204'],
  ['data/copyMeterList?sheetNo=010204', (page) => customer(page, 1).click()],
  ['data/dataUpload'],
  ['business/accessory'],
  ['data/Signin/sign'],
  ['data/Signin/Signin'],
  ['salary/salarySheetList'],
  ['data/usernoQuery'],
  ['data/details?clientId=0102003167'],
  ['data/details?clientId=0102003167', button('菜单')],
  ['data/dnetcopy/nearbyWater'],
  ['data/dnetcopy/index'],
  ['data/dcopy/EnginReport'],
  ['business/bcopy/specialHandle'],
  ['business/bcopy/specialHandle', button('0102003152')],
  ['data/inputItem'],
  ['data/orderex'],
  ['data/census/censusTableno'],
  ['data/census/querytableuser'],
  ['data/census/auditcensusList'],
  ['data/census/auditcensusLists?sheetNo=010301'],
  ['data/census/auditcensusLists?sheetNo=010301', button('户号：')],
  ['webfolder/homeH5'],
  ['user/login'],
  ['user/login', button('IP设置')],
]

const axe = createRequire(import.meta.url).resolve('axe-core/axe.min.js')
const grave: ImpactValue[] = ['serious', 'critical']

/** What somebody who sees or taps badly can't get past, each with the first place where it stands. */
async function barriers(page: Page): Promise<string[]> {
  const { violations } = await page.evaluate<AxeResults>('axe.run({ resultTypes: ["violations"] })')
  return violations
    .filter(({ impact }) => grave.includes(impact ?? null))
    .map(({ id, nodes }) => `${id}: ${nodes[0].html}`)
}

test('nobody is kept out by what he sees or taps badly', async ({ page }) => {
  test.slow()
  await openApp(page, '青石巷片区二册')
  await page.addScriptTag({ path: axe })
  for (const [address, open] of pages) {
    const place = `#/pages/${address}`
    if (new URL(page.url()).hash !== place) await page.goto(`/${place}`)
    // The app has taken the address, and shows the page.
    await page.waitForFunction((place) => history.state && location.hash === place, place)
    await page.waitForLoadState('networkidle')
    await open?.(page)
    await page.waitForTimeout(500) // what slides or fades in is only half there
    expect.soft(await barriers(page), `${address} ${open ?? ''}`).toEqual([])
    if (open) await page.goBack()
  }
})
