import { mkdir, readFile, rename, writeFile } from 'node:fs/promises'
import type { Browser, Page } from '@playwright/test'
import { serveApp } from './fixtures'
import { sql } from './phoneDatabase'
import { downloadBooks, downloadCodes, signIn } from './steps'

/** All that the app keeps on a phone. */
interface Phone {
  /** Where the app was opened: what it keeps names its servers there. */
  origin: string
  storage: Record<string, string>
  /** As data addresses, by path. */
  files: Record<string, string>
}

/** Empty at the start of every run. */
const folder = 'test-results/phones'
/** A page of the app's origin that isn't the app, which would hold on to its files. */
const elsewhere = '/demo/health'

/**
 * Opens the app as a reader has it in the morning: signed in, with the dictionary and these books. Only the first
 * journey of a run that asks for these books waits for them, the others get a copy of its phone.
 */
export async function openApp(page: Page, ...books: string[]) {
  const kept = `${folder}/${books.join() || 'none'}.json`
  const phone: Phone = await readFile(kept, 'utf8')
    .then(JSON.parse)
    .catch(() => prepare(page.context().browser()!, books, kept))
  await page.goto(elsewhere)
  await page.evaluate(fill, phone)
  const token = JSON.parse(phone.storage['velmora.token'])
  await page.request.post('/demo/sessions', { data: { token, account: '1001' } })
  await page.goto('/')
  await page.getByRole('heading', { name: '服务入口' }).waitFor()
}

/** On a phone and with servers of its own, so that the journey finds its own untouched. */
async function prepare(browser: Browser, books: string[], kept: string): Promise<Phone> {
  const server = await serveApp()
  const context = await browser.newContext({ baseURL: server.address })
  const page = await context.newPage()
  await signIn(page)
  await downloadCodes(page)
  if (books.length) await downloadBooks(page, ...books)
  await sql(page, 'select 1') // after all that is still being written: half of it would be a damaged file
  await page.goto(elsewhere)
  const phone = await page.evaluate(copy)
  await context.close()
  await server.close()
  await mkdir(folder, { recursive: true })
  // Another worker never reads half of it.
  await writeFile(`${kept}.${process.pid}`, JSON.stringify(phone))
  await rename(`${kept}.${process.pid}`, kept)
  return phone
}

async function copy(): Promise<Phone> {
  const files: Phone['files'] = {}
  const root = await navigator.storage.getDirectory()
  /** The page that was left holds its files a little longer: a copy of what it writes then would be damaged. */
  async function closed(file: FileSystemFileHandle) {
    for (let attempt = 1; ; attempt++) {
      try {
        return await (await file.createWritable()).abort()
      } catch (error) {
        if (attempt === 200) throw error
        await new Promise((go) => setTimeout(go, 50))
      }
    }
  }
  async function visit(directory: FileSystemDirectoryHandle, path: string) {
    for await (const [name, entry] of directory.entries()) {
      if (entry instanceof FileSystemDirectoryHandle) await visit(entry, `${path}${name}/`)
      else {
        await closed(entry as FileSystemFileHandle)
        files[path + name] = await asAddress(await (entry as FileSystemFileHandle).getFile())
      }
    }
  }
  const asAddress = (file: File) =>
    new Promise<string>((read) => {
      const reader = new FileReader()
      reader.onload = () => read(String(reader.result))
      reader.readAsDataURL(file)
    })
  await visit(root, '')
  return { origin: location.origin, storage: { ...localStorage }, files }
}

async function fill({ origin, storage, files }: Phone) {
  for (const [key, value] of Object.entries(storage))
    localStorage.setItem(key, value.replaceAll(origin, location.origin))
  for (const [path, address] of Object.entries(files)) {
    const [name, ...folders] = path.split('/').reverse()
    let directory = await navigator.storage.getDirectory()
    for (const folder of folders.reverse())
      directory = await directory.getDirectoryHandle(folder, { create: true })
    const file = await directory.getFileHandle(name, { create: true })
    const writable = await file.createWritable()
    await writable.write(await (await fetch(address)).blob())
    await writable.close()
  }
}
