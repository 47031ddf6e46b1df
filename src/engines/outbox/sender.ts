import { toast } from '@/platform/dialogs'
import { storage, storedText } from '@/platform/storage'

/** Who sends. It changes when the login runs out or a colleague takes the phone. */
export const sender = () => (storage.get('hasLogin') ? storedText('userno') : '')

/**
 * Tells `maker` what has become of his work, whatever page he has gone on to. A colleague who has the phone by now isn't
 * concerned.
 */
export const toastTo =
  (maker: string): typeof toast =>
  (...words) => {
    if ([maker, ''].includes(sender())) toast(...words)
  }
