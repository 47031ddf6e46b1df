import { devices, type Page } from '@playwright/test'
import { needChromium } from '../../scripts/chromium.mjs'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import { key, photograph, reading, tap } from '../steps'

test.use({
  userAgent: devices['Pixel 7'].userAgent,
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
    const open = mediaDevices.getUserMedia.bind(mediaDevices)
    let isClosing = true
    mediaDevices.getUserMedia = async (wanted) => {
      const { deviceId } = wanted!.video as MediaTrackConstraints
      if (!deviceId || !isClosing) return open(wanted)
      isClosing = false
      throw new DOMException('', 'NotReadableError')
    }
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

async function openReading(page: Page) {
  await openApp(page, '青石巷片区二册')
  await page.goto('/#/pages/data/meterDetail/index?clientId=0102003311&sheetNo=010204')
}

test('a meter is photographed in the app, upright also when the phone is turned', async ({
  page,
}) => {
  await openReading(page)
  const running = await watchCameras(page)
  await tap(reading(page), '拍照')
  const camera = page.getByRole('dialog', { name: '拍照' })
  await tap(camera, '快门')
  await tap(camera, '重拍')
  await page.evaluate(() => {
    const accelerationIncludingGravity = { x: 9.8, y: 0, z: 0 }
    dispatchEvent(new DeviceMotionEvent('devicemotion', { accelerationIncludingGravity }))
  })
  await tap(camera, '快门')
  await tap(camera, '使用照片')
  const kept = key(reading(page), '照片1').locator('img')
  const size = () =>
    kept.evaluate(({ naturalWidth, naturalHeight }: HTMLImageElement) => [
      naturalWidth,
      naturalHeight,
    ])
  await expect.poll(size).toEqual([750, 1333])
  expect(await running()).toEqual([])
})

test('a quick thumb types as soon as the camera is left, but a second tap on 返回 does not leave the page', async ({
  page,
}) => {
  await openReading(page)
  await tap(reading(page), '拍照')
  const back = key(page.getByRole('dialog', { name: '拍照' }), '返回')
  const keys = [await back.elementHandle(), await key(reading(page), '4').elementHandle()]
  const met = page.evaluate(async (keys) => {
    const places = keys.map((key) => key!.getBoundingClientRect())
    while (keys[0]!.isConnected) await new Promise(requestAnimationFrame)
    return places.map(({ left, top, width, height }) => {
      const hit = document.elementFromPoint(left + width / 2, top + height / 2)
      return hit?.closest('button')?.className
    })
  }, keys)
  await back.tap()
  expect(await met).toEqual([undefined, 'digit'])
})

test('a camera that the phone took away during a call is opened anew', async ({ page }) => {
  const show = (state: string) =>
    page.evaluate((value) => {
      Object.defineProperty(document, 'visibilityState', { value, configurable: true })
      document.dispatchEvent(new Event('visibilitychange'))
    }, state)
  await openReading(page)
  const running = await watchCameras(page)
  await tap(reading(page), '拍照')
  const shutter = key(page.getByRole('dialog', { name: '拍照' }), '快门')
  await expect(shutter).toBeEnabled()
  await show('hidden')
  await expect(shutter).toBeDisabled()
  expect(await running()).toEqual([])
  await show('visible')
  await expect(shutter).toBeEnabled()
  expect(await running()).toHaveLength(1)
})

test('a camera that was closed leaves nothing in memory', async ({ page }) => {
  await openReading(page)
  const memory = await page.context().newCDPSession(page)
  const nodes = async () => {
    await memory.send('HeapProfiler.collectGarbage')
    return (await memory.send('Memory.getDOMCounters')).nodes
  }
  const look = async () => {
    await tap(reading(page), '拍照')
    const camera = page.getByRole('dialog', { name: '拍照' })
    await expect(key(camera, '快门')).toBeEnabled()
    await tap(camera, '返回')
    await expect(camera).toBeHidden()
  }
  await look()
  const before = await nodes()
  for (let times = 0; times < 3; times++) await look()
  await expect.poll(nodes).toBeLessThan(before + 50)
})

test('whoever gives the app no camera takes photos with that of the phone, until he turns back there', async ({
  page,
}) => {
  await openReading(page)
  await page.evaluate(() => {
    navigator.mediaDevices.getUserMedia = () =>
      Promise.reject(new DOMException('', 'NotAllowedError'))
  })
  const open = () => tap(reading(page), '拍照')
  await open()
  await photograph(page, () => tap(page, '用手机相机拍照'))
  await expect(key(reading(page), '照片1')).toBeVisible()
  await photograph(page, open)
  await expect(key(reading(page), '照片2')).toBeVisible()

  const camera = page.waitForEvent('filechooser')
  await open()
  await (await camera).setFiles([])
  await open()
  await expect(page.getByText('请允许应用使用相机')).toBeVisible()
})
