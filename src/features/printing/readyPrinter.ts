import { onScopeDispose } from 'vue'
import { storage, storedText } from '@/platform/storage'
import { printer } from './printer'

/**
 * Names the printer that pages connect by themselves. The browser keeps that printer and tells no address of it,
 * so the key names the browser's choice.
 */
const KEY = 'mathSn'

export const rememberPrinter = () => storage.set(KEY, 'browser')

/** Connects the remembered printer soon after a page has opened. Nothing is said: who prints is told how it stands. */
export function keepPrinterReady(): void {
  if (!storedText(KEY)) return
  const clock = setTimeout(() => void printer.print_bluetooth(), 1000)
  onScopeDispose(() => clearTimeout(clock))
}
