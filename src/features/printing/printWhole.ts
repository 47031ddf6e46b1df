import { confirm, withLoading } from '@/platform/dialogs'
import type { Bytes } from './printerCommands'
import { printer } from './printer'

/** Tells what went wrong; nothing when the whole notice is on paper. */
async function attempt(writes: readonly Bytes[]): Promise<string | undefined> {
  if (!(await printer.print_bluetooth())) return '没有连上打印机'
  return printer.write(writes).then(
    () => undefined,
    () => '打印机断开了',
  )
}

/**
 * Prints a notice from its first line to its last. When the printer goes away in the middle, the reader decides
 * whether it starts again. False when he lets it be.
 */
export async function printWhole(writes: readonly Bytes[]): Promise<boolean> {
  for (;;) {
    const problem = await withLoading('正在打印...', () => attempt(writes))
    if (!problem) return true
    const again = await confirm({
      title: '打印中断',
      content: `${problem}，通知单没有打印完整。请检查打印机的电源、纸张和距离，然后重新打印。`,
      confirmText: '重新打印',
    })
    if (!again) return false
  }
}
