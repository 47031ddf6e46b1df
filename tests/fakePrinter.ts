import type { Page } from '@playwright/test'

interface FakePrinter {
  on: boolean
  /** How many more bytes it takes before it goes away. */
  holds: number
  paper: number[]
}
type Window = { printer: FakePrinter }

/** Puts a receipt printer within the browser's reach; it writes down every byte. */
export async function fakePrinter(page: Page) {
  await page.addInitScript(() => {
    const printer: FakePrinter = { on: true, holds: Infinity, paper: [] }
    const gone = () => new DOMException('The device has been lost.', 'NetworkError')

    class Port extends EventTarget {
      private isOpen = false
      private stream: WritableStream<Uint8Array> | null = null

      get writable() {
        if (!this.isOpen) return null
        this.stream ??= new WritableStream({
          write: (bytes) => {
            printer.paper.push(...bytes.slice(0, printer.holds))
            printer.holds -= bytes.length
            if (printer.holds < 0) throw this.vanish()
          },
          close: () => void (this.stream = null),
        })
        return this.stream
      }
      async open() {
        if (!printer.on) throw gone()
        if (this.isOpen) throw new DOMException('The port is already open.', 'InvalidStateError')
        this.isOpen = true
      }
      async close() {
        if (this.stream?.locked) throw new TypeError('Cannot cancel a locked stream')
        this.isOpen = false
        this.stream = null
      }
      async forget() {}

      private vanish() {
        Object.assign(printer, { on: false, holds: Infinity })
        this.isOpen = false
        this.stream = null
        this.dispatchEvent(new Event('disconnect'))
        return gone()
      }
    }

    const port = new Port()
    const allowed = () => sessionStorage.getItem('printer allowed') !== null
    const serial = {
      getPorts: async () => (allowed() ? [port] : []),
      async requestPort() {
        if (!navigator.userActivation.isActive) throw new DOMException('', 'SecurityError')
        sessionStorage.setItem('printer allowed', '')
        return port
      },
    }
    Object.defineProperty(navigator, 'serial', { value: serial })
    Object.assign(window, { printer })
  })

  return {
    /** What came out since the last look, as bytes that a printer reads as GBK. */
    async paper() {
      const bytes = await page.evaluate(() => (window as unknown as Window).printer.paper.splice(0))
      return new TextDecoder('gbk').decode(Uint8Array.from(bytes))
    },
    set: (change: Partial<FakePrinter>) =>
      page.evaluate((change) => {
        Object.assign((window as unknown as Window).printer, change)
      }, change),
  }
}
