import { dictionary } from '@/common/dictionary'
import { metresFrom, TOO_FAR } from '@/common/metresFrom'
import { waitForPoint } from '@/common/waitForPoint'
import { toast } from '@/platform/dialogs'

/** Whether the reader stands near enough to the book's meters. He is told when he doesn't. */
export async function isNearBook(point: string | null): Promise<boolean> {
  if (!point?.includes(',')) {
    toast('未绑定GPS或绑定GPS错误')
    return false
  }
  const here = await waitForPoint()
  if (!here) {
    toast('定位失败，请重试')
    return false
  }
  const reach = Number(dictionary.kind('copyrange').at(-1)?.pam ?? 0)
  const outside = metresFrom(point, here) > reach
  if (outside) toast(TOO_FAR)
  return !outside
}
