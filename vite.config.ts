import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { VantResolver } from '@vant/auto-import-resolver'
import components from 'unplugin-vue-components/vite'
import { defineConfig } from 'vite'
import { VitePWA } from 'vite-plugin-pwa'
import { demoServers } from './demo/vite-plugin.ts'

const port = Number(process.env.PORT) || 5173

/** Paths that belong to a server or to a hosted page: the app must not answer them with itself. */
const notTheApp = [/^\/demo\b/, /^\/interface\b/, /^\/hybrid\b/, /^\/static\b/, /\.\w+$/]

export default defineConfig({
  // Several development servers may run from one tree: each keeps its own cache.
  cacheDir: `.cache/vite-${port}`,
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  plugins: [
    vue(),
    // `<van-button>` in a template brings in that control and its styles, and nothing else.
    components({ dts: false, dirs: [], resolvers: [VantResolver()] }),
    VitePWA({
      registerType: 'prompt',
      injectRegister: false,
      manifest: {
        name: 'Velmora',
        short_name: 'Velmora',
        lang: 'zh-CN',
        display: 'standalone',
        orientation: 'portrait',
        start_url: '/',
        theme_color: '#0f2a42',
        background_color: '#f0f3f6',
        icons: [
          { src: 'icon-192.png', sizes: '192x192', type: 'image/png' },
          { src: 'icon-512.png', sizes: '512x512', type: 'image/png' },
          { src: 'icon-maskable.png', sizes: '512x512', type: 'image/png', purpose: 'maskable' },
        ],
      },
      workbox: {
        globPatterns: ['**/*.{html,js,css,wasm,woff2,svg,png,jpg,gif,mp3}'],
        maximumFileSizeToCacheInBytes: 8 * 1024 * 1024,
        navigateFallbackDenylist: notTheApp,
        ignoreURLParametersMatching: [/.*/],
      },
    }),
    demoServers(),
  ],
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm'] },
  worker: { format: 'es' },
  build: { target: 'es2022', manifest: true, chunkSizeWarningLimit: 1000 },
  server: { port, strictPort: true, host: true },
  preview: { port, strictPort: true, host: true },
})
