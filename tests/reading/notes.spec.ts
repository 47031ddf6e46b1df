import { needChromium } from '../../scripts/chromium.mjs'
import { expect, test } from '../fixtures'
import { openApp } from '../openApp'
import { sql } from '../phoneDatabase'
import { tap } from '../steps'

test.use({
  permissions: ['geolocation', 'microphone'],
  launchOptions: {
    executablePath: needChromium(),
    // A microphone that beeps.
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
})

const CUSTOMER = '0102003311'
const onPhone = 'select iname, imgtype, isupload from pht_record'

test('a voice note outlives a restart and a refusal, and plays on', async ({ page, servers }) => {
  await openApp(page, '青石巷片区二册')
  await page.goto('/#/pages/business/copyMeter/voice')
  // A menu names no customer.
  await page.getByPlaceholder('请输入户号').fill(CUSTOMER)
  await page.getByRole('button', { name: '确定' }).tap()
  await page.getByRole('button', { name: '开始录音' }).tap()
  await expect(page.getByRole('timer')).toHaveText('00:00:02')
  await page.getByRole('button', { name: '停止录音' }).tap()

  await servers.fail('file/upload', { status: 500 })
  await page.getByRole('button', { name: '保存' }).tap()
  await expect(page.getByText('已保存在手机上，尚未上传')).toBeVisible()

  await page.reload()
  await tap(page, '播放')
  await expect(page.getByRole('timer')).toHaveText('00:00:01')
  const seconds = await page.locator('audio').evaluate((audio: HTMLAudioElement) => audio.duration)
  expect(seconds).toBeGreaterThan(1.5)

  await page.getByRole('button', { name: '保存' }).tap()
  await expect(page.getByText('上传成功')).toBeVisible()
  const [[name, ...state]] = await sql(page, onPhone)
  expect(state).toEqual(['mp3', '1'])
  expect(name).toMatch(new RegExp(`^\\d{8}/1001-${CUSTOMER}-\\d+\\.mp3$`))
  const [{ body }] = await servers.received('file/upload')
  expect(body.filename).toBe(name)
})

test('a video keeps its real ending and goes out with the photos', async ({ page, servers }) => {
  await openApp(page, '青石巷片区二册')
  // Drawn by the page: a browser films nothing else here.
  const film = await page.evaluate(async () => {
    const canvas = document.createElement('canvas')
    const paint = canvas.getContext('2d')!
    const recorder = new MediaRecorder(canvas.captureStream(10), { mimeType: 'video/webm' })
    const parts: Blob[] = []
    recorder.ondataavailable = ({ data }) => parts.push(data)
    recorder.start()
    for (let at = 0; at < 5; at++) {
      paint.fillRect(at, at, 9, 9)
      await new Promise((drawn) => setTimeout(drawn, 100))
    }
    await new Promise((stopped) => {
      recorder.onstop = stopped
      recorder.stop()
    })
    return [...new Uint8Array(await new Blob(parts).arrayBuffer())]
  })
  await page.goto(`/#/pages/business/copyMeter/video?clientId=${CUSTOMER}`)
  await page.getByRole('radio', { name: '相册', exact: true }).tap()
  const album = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '+ 添加视频' }).tap()
  const file = { name: 'meter.webm', mimeType: 'video/webm', buffer: Buffer.from(film) }
  await (await album).setFiles(file)
  await servers.fail('file/upload', { status: 413 })
  await page.getByRole('button', { name: '保存' }).tap()
  await expect(page.getByText('尚未上传：文件太大，服务器不接收')).toBeVisible()

  await page.goto('/#/pages/business/accessory')
  await expect(page.getByRole('radio', { name: '未上传： 1' })).toBeChecked()
  await tap(page, '上传')
  await expect(page.getByRole('radio', { name: '未上传： 0' })).toBeVisible()
  const [[name, ...state]] = await sql(page, onPhone)
  expect(state).toEqual(['mp4', '1'])
  expect(name).toMatch(/\.webm$/)

  await page.goto(`/#/pages/business/copyMeter/video?clientId=${CUSTOMER}`)
  await expect(page.getByText('该视频已上传成功')).toBeVisible()
  await page.getByRole('button', { name: '删除' }).tap()
  await expect(page.getByText('删除成功')).toBeVisible()
  expect(await sql(page, onPhone)).toEqual([])
})
