import { devices } from '@playwright/test'
import { writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { needChromium } from '../../scripts/chromium.mjs'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import { reading, tap } from '../steps'

/** What an upright phone sees: a grey wall, higher than wide. */
const film = join(tmpdir(), 'upright.y4m')
const picture = Buffer.alloc((1440 * 1920 * 3) / 2, 128)
writeFileSync(film, Buffer.concat([Buffer.from('YUV4MPEG2 W1440 H1920 F10:1\nFRAME\n'), picture]))

test.use({
  userAgent: devices['Pixel 7'].userAgent,
  launchOptions: {
    executablePath: needChromium(),
    args: [
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
      `--use-file-for-fake-video-capture=${film}`,
    ],
  },
})

test('a photo holds all that an upright phone sees', async ({ page }) => {
  await openApp(page, '青石巷片区二册')
  await page.goto('/#/pages/data/meterDetail/index?clientId=0102003311&sheetNo=010204')
  await tap(reading(page), '拍照')
  const camera = page.getByRole('dialog', { name: '拍照' })
  await tap(camera, '快门')
  await tap(camera, '使用照片')
  const kept = reading(page).getByRole('button', { name: '照片1', exact: true }).locator('img')
  const size = () =>
    kept.evaluate((image: HTMLImageElement) => [image.naturalWidth, image.naturalHeight])
  await expect.poll(size).toEqual([1000, 1333])
})
