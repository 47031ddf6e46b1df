/*
 * Adds a book of 5,000 customers to the demo server, downloads it through the app's own screens,
 * and reports how long that took and the longest gap between two frames.
 */
import { signIn } from '../tests/steps'
import { onBuiltPage, type Bench } from './measure'

/** A large meter book comes onto the phone while the reader looks at the screen. */
const download: Bench = () =>
  onBuiltPage('/demo/health', async (page) => {
    const book = { sheetNo: '019999', sheetName: '五千户', size: 5000, first: 100_000 }
    await page.request.post('/demo/books', { data: book })
    await signIn(page)
    await page.goto('/#/pages/data/dataExtract')
    await page.getByRole('button', { name: '展开' }).click()
    await page.getByRole('checkbox', { name: book.sheetName }).click()
    await page.getByRole('button', { name: '下载', exact: true }).click()

    // The frame loop starts before the confirming tap, so the gaps cover the whole download. The
    // returned time is by the page's clock, the same one that `took` is measured with later.
    const started = await page.evaluate(() => {
      const frames = { last: performance.now(), longest: 0 }
      Object.assign(window, { frames })
      requestAnimationFrame(function next(now) {
        // Frames at 100, 116 and 300 ms make the longest gap 184.
        frames.longest = Math.max(frames.longest, now - frames.last)
        frames.last = now
        requestAnimationFrame(next)
      })
      return performance.now()
    })
    await page.getByRole('button', { name: '确定' }).click()
    await page.getByText('019999数据下载完成').waitFor()
    const { took, longest } = await page.evaluate((before) => {
      const { frames } = window as unknown as { frames: { longest: number } }
      return { took: performance.now() - before, longest: frames.longest }
    }, started)
    return [
      { name: 'Download of 5,000 customers', value: took, unit: 'ms', atMost: 5000 },
      {
        name: 'Longest the screen stands still meanwhile',
        value: longest,
        unit: 'ms',
        atMost: 250,
      },
    ]
  })

export default download
