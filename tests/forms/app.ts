import { createApp } from 'vue'
import { PageStack, startNavigation } from '@/platform/navigation'
import '@/theme'
import SampleForm from './SampleForm.vue'
import { server } from './server'

Object.assign(window, { server })
createApp(PageStack).mount('#app')
void startNavigation({
  pages: [{ path: '/form', title: 'Form', tab: true }],
  file: () => async () => SampleForm,
  entryPage: '/form',
})
