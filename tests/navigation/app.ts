import { createApp, defineComponent, h } from 'vue'
import { restart } from '@/platform/device'
import * as dialogs from '@/platform/dialogs'
import {
  closeOnBackKey,
  navigation,
  onPageHide,
  onPageShow,
  PageStack,
  startNavigation,
  useQuery,
} from '@/platform/navigation'
import { showOver } from '@/platform/overPages'
import '@/theme'

/** What the pages told, in order. */
const log: string[] = []
const app = { navigation, restart, dialogs, showOver, log, keepPage: false }
export type SampleApp = typeof app
Object.assign(window, app, { sample: app })

const samplePage = (path: string) =>
  defineComponent(() => {
    const query = useQuery()
    onPageShow(() => log.push(`show ${path}`))
    onPageHide(() => log.push(`hide ${path}`))
    closeOnBackKey({ isOpen: () => app.keepPage, close: () => {} })
    return () =>
      h('div', { style: 'height: 3000px' }, [
        h('h1', path),
        h('pre', JSON.stringify(query)),
        h('input', { 'aria-label': 'note' }),
      ])
  })

const files: Record<string, () => Promise<ReturnType<typeof samplePage>>> = {
  '/broken': () => Promise.reject(new Error('offline')),
  '/stuck': () => new Promise(() => {}),
}
for (const path of ['/home', '/work', '/list', '/details', '/form']) {
  files[path] = async () => samplePage(path)
}

createApp(PageStack).mount('#app')
void startNavigation({
  pages: [...Object.keys(files), '/planned'].map((path) => ({
    path,
    title: `Title of ${path}`,
    tab: path === '/home' || path === '/work',
  })),
  file: (path) => files[path],
  entryPage: '/home',
  missing: (path) => log.push(`missing ${path}`),
})
