import { watch } from 'vue'
import { pages } from '@/pages'
import { navigation } from '@/platform/navigation'

/** Resolves as soon as what `isSo` reads makes it true. */
export function once(isSo: () => boolean): Promise<void> {
  return new Promise((resolve) => {
    if (isSo()) resolve()
    else watch(isSo, () => resolve(), { once: true })
  })
}

/** Resolves at one of the four tabs: a question must not come in the middle of the user's work. */
export const tabShown = () =>
  once(() => pages.some(({ path, tab }) => tab && path === navigation.current().path))
