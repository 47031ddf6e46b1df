import { RequestFailed } from '@/http/failure'
import { toast } from '@/platform/dialogs'
import { storage, storedText } from '@/platform/storage'

/** Who sends. It changes when the login runs out or a colleague takes the phone. */
export const sender = () => (storage.get('hasLogin') ? storedText('userno') : '')

/** Nothing goes out in the name of who has signed in since `startedBy` began it: that is as good as no login. */
export function demandSender(startedBy: string): void {
  if (sender() !== startedBy) throw new RequestFailed({ statusCode: 401 })
}

/** Whether `maker` may be told here what became of his work: not once a colleague has signed in. */
export const canHear = (maker: string) => [maker, ''].includes(sender())

/** Toasts for `maker` alone, whatever page he has gone on to. */
export const toastTo =
  (maker: string): typeof toast =>
  (...words) => {
    if (canHear(maker)) toast(...words)
  }
