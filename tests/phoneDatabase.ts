import type { Page } from '@playwright/test'

type Value = string | number | null
interface Answer {
  id?: string
  result?: { columns: string[]; rows: Value[][] }
  failure?: { message: string }
}

/** Asks the database of the built app, through the worker that the app itself uses. */
export async function sql(page: Page, statement: string, ...values: Value[]): Promise<Value[][]> {
  // The app has no other worker.
  const worker = page.workers()[0] ?? (await page.waitForEvent('worker', { timeout: 10_000 }))
  const { result, failure } = await worker.evaluate(
    ([sql, values]) =>
      new Promise<Answer>((answered) => {
        const post = self.postMessage
        self.postMessage = (message: Answer) => {
          if (message.id !== 'journey') return post.call(self, message)
          self.postMessage = post
          answered(message)
        }
        const data = { id: 'journey', method: 'select', argument: { sql, values } }
        self.onmessage?.call(self, new MessageEvent('message', { data }))
      }),
    [statement, values] as const,
  )
  if (failure) throw new Error(failure.message)
  return result!.rows
}
