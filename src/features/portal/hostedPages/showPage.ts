import '@/theme'
import { createApp, type Component } from 'vue'
import './hostedPage.css'

/** Shows a page that has an address of its own beside the app, which opens it in a frame. */
export function showPage(page: Component): void {
  createApp(page).mount('#app')
}
