import { onScopeDispose } from 'vue'
import { storage, storedText } from '@/platform/storage'
import { printer } from './printer'

/** Holds a text once a printer was chosen. Which one it is only the browser knows, and it tells the app no address. */
const KEY = 'mathSn'

export const rememberPrinter = () => storage.set(KEY, 'browser')

/** Connects the remembered printer soon after a page has opened. Nothing is said: who prints is told how it stands. */
export function keepPrinterReady(): void {
  if (!storedText(KEY)) return
  const clock = setTimeout(() => void printer.print_bluetooth(), 1000)
  onScopeDispose(() => clearTimeout(clock))
}
