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

/** Nobody is asked anything in the middle of his work. */
export const tabShown = () =>
  once(() => pages.some(({ path, tab }) => tab && path === navigation.current().path))
