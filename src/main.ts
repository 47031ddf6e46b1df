import './theme'
import { createApp, defineAsyncComponent } from 'vue'
import App from './App.vue'
import { entryPage, homeOf, pageFile, pages } from './pages'
import Home from './pages/newPages/home/index.vue'
import { toast } from './platform/dialogs'
import { startNavigation } from './platform/navigation'
import './platform/slowTap'
import { launch, launchRest } from './start/launch'
import { tellPageMissing } from './start/newVersion'
import { isVisitor, pinia } from './store/user'

const app = createApp(App)
app.use(pinia)
app.component(
  'textscroll',
  defineAsyncComponent(() => import('./components/TextScroll.vue')),
)
app.mount('#app')

launch()
void startNavigation({
  pages,
  // Most starts lead to the home tab, so it comes with the app and not after it.
  file: (path) => (path === entryPage ? async () => Home : pageFile(path)),
  entryPage,
  homeOf: (path) => (isVisitor() ? homeOf(path) : undefined),
  missing: () => toast('当前版本暂无此功能'),
  loadFailed: tellPageMissing,
})
void launchRest()
