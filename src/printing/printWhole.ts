import { confirm, withLoading } from '@/platform/dialogs'
import type { Bytes } from './commands'
import { printer } from './printer'

/**
 * Prints a notice from its first line to its last. When the printer goes away in the middle, the reader decides
 * whether it starts again. True once the whole notice is on paper.
 */
export async function printWhole(writes: readonly Bytes[]): Promise<boolean> {
  const attempt = async () => {
    if (!(await printer.print_bluetooth())) return false
    return printer.write(writes).then(
      () => true,
      () => false,
    )
  }
  while (!(await withLoading('正在打印...', attempt))) {
    const again = await confirm({
      title: '打印中断',
      content: '打印机断开了，通知单没有打印完整。请检查打印机的电源、纸张和距离，然后重新打印。',
      confirmText: '重新打印',
    })
    if (!again) return false
  }
  return true
}
