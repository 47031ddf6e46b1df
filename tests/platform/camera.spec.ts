import type { Page } from '@playwright/test'
import { needChromium } from '../../scripts/chromium.mjs'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import { tap } from '../steps'

test.use({
  launchOptions: {
    executablePath: needChromium(),
    args: ['--use-fake-device-for-media-stream=device-count=2', '--use-fake-ui-for-media-stream'],
  },
})

/** Tells which cameras are running, of those that the page opens from now on. */
async function watchCameras(page: Page) {
  const films = await page.evaluateHandle(() => {
    const opened: MediaStreamTrack[] = []
    const { mediaDevices } = navigator
    const open = mediaDevices.getUserMedia.bind(mediaDevices)
    mediaDevices.getUserMedia = async (wanted) => {
      const film = await open(wanted)
      opened.push(...film.getTracks())
      return film
    }
    return opened
  })
  return () =>
    films.evaluate((opened) =>
      opened.filter(({ readyState }) => readyState === 'live').map(({ label }) => label),
    )
}

test('codes are read through the main lens, also when the app has only just been allowed the camera', async ({
  page,
}) => {
  await openApp(page)
  const running = await watchCameras(page)
  await page.evaluate(() => {
    const { mediaDevices } = navigator
    const list = mediaDevices.enumerateDevices.bind(mediaDevices)
    let isAllowed = false
    mediaDevices.enumerateDevices = async () => {
      const names = isAllowed ? ['camera2 2, facing back', 'camera2 0, facing back'] : ['', '']
      isAllowed = true
      const cameras = (await list()).filter(({ kind }) => kind === 'videoinput')
      return cameras.map(({ deviceId }, at) => ({ deviceId, label: names[at] }) as MediaDeviceInfo)
    }
  })
  await tap(page, '扫一扫')
  await expect.poll(running).toEqual(['fake_device_1'])
  await tap(page, '返回')
  await expect.poll(running).toEqual([])
})
