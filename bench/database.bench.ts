/*
 * Times two ways of storing the same tasks on one page and reports the median of the first, then
 * its ratio to the median of the second. The type import only makes `window.storing` known to the
 * compiler.
 */
import type {} from './database.page'
import { median, onSourcePage, type Bench } from './measure'

const ROUNDS = 5

/** The morning's download: 10,000 reading tasks of 67 columns, both ways in turn on one page. */
const storeTasks: Bench = () =>
  onSourcePage('/bench/database.html', async (page) => {
    // Both calls below need this object, which the page's module sets last.
    await page.waitForFunction(() => window.storing)
    const quick: number[] = []
    const plain: number[] = []
    for (let round = 0; round < ROUNDS; round++) {
      quick.push(await page.evaluate(() => window.storing.insertSql()))
      plain.push(await page.evaluate(() => window.storing.valueByValue()))
    }
    return [
      { name: 'Storing 10,000 tasks', value: median(quick), unit: 'ms' },
      {
        name: 'Storing tasks, to binding value by value',
        value: median(quick) / median(plain),
        unit: 'x',
        atMost: 0.5,
      },
    ]
  })

export default storeTasks
