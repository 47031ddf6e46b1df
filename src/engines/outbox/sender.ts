import { RequestFailed } from '@/http/failure'
import { toast } from '@/platform/dialogs'
import { storage, storedText } from '@/platform/storage'

/** Who sends. It changes when the login runs out or a colleague takes the phone. */
export const sender = () => (storage.get('hasLogin') ? storedText('userno') : '')

/** Nothing goes out in the name of who has signed in since `startedBy` began it: that is as good as no login. */
export function demandSender(startedBy: string): void {
  if (sender() !== startedBy) throw new RequestFailed({ statusCode: 401 })
}

/** Whether the phone may tell what has become of the work of `maker`. A colleague who has it by now isn't concerned. */
export const isStillHere = (maker: string) => [maker, ''].includes(sender())

/** Tells him so, whatever page he has gone on to. */
export const toastTo =
  (maker: string): typeof toast =>
  (...words) => {
    if (isStillHere(maker)) toast(...words)
  }
