import { existsSync, readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { VantResolver } from '@vant/auto-import-resolver'
import components from 'unplugin-vue-components/vite'
import { defineConfig, loadEnv } from 'vite'
import { VitePWA } from 'vite-plugin-pwa'
import { demoServers } from './demo/vite-plugin.ts'
import { checkSettings } from './scripts/checkSettings.ts'
import { fewFiles } from './scripts/fewFiles.ts'
import { forwardedServers } from './scripts/forwardedServers.ts'
import { vantIconFont } from './scripts/vantIconFont.ts'
import { editionNamed } from './src/config/editions.ts'

/** The app, and the pages that it shows in a frame, each at its own address. */
const htmlPages = [
  'index.html',
  'static/cbmap.html',
  'static/html/androidPrivacy.html',
  'hybrid/html/example.html',
]

/** Small apps that journeys open to try a part of the app by itself. */
const samplePages = ['tests/forms/index.html', 'tests/navigation/index.html']

const port = Number(process.env.PORT) || 5173
// Several servers may run from one tree: each port keeps its own cache.
const cacheDir = `.cache/vite-${port}`

export default defineConfig(({ mode }) => {
  // Tests never reach the servers that a developer's own `.env` names, nor leave a test's build in `dist`.
  const testing = mode === 'test'
  const envDir = testing ? 'tests' : '.'
  const { VITE_EDITION } = loadEnv(mode, envDir)
  if (VITE_EDITION) editionNamed(VITE_EDITION)
  const proxy = testing ? {} : forwardedServers()
  const address = { port, strictPort: true, host: process.env.HOST || 'localhost', proxy }

  return {
    envDir,
    // The address never names a page of the app, so an unknown path is an error and not the app.
    appType: 'mpa',
    cacheDir,
    resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
    plugins: [
      vue(),
      // `<van-button>` in a template brings in that control and its styles, and nothing else.
      components({ dts: false, dirs: [], resolvers: [VantResolver()] }),
      vantIconFont(cacheDir),
      VitePWA({
        strategies: 'injectManifest',
        srcDir: 'src/platform/offline',
        filename: 'sw.ts',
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
        // The phone asks for the icons when it installs the app.
        includeManifestIcons: false,
        injectManifest: {
          globPatterns: ['**/*.{html,js,css,wasm,woff2,svg,png,jpg,gif,mp3}'],
          globIgnores: ['icon-*.png', 'push.js', 'tests/**'],
          maximumFileSizeToCacheInBytes: 8 * 1024 * 1024,
        },
      }),
      demoServers({ except: Object.keys(proxy) }),
      !testing && checkSettings(),
    ],
    optimizeDeps: {
      exclude: ['@sqlite.org/sqlite-wasm'],
      // What Vite finds only when a page is first opened makes it reload that page: so all at the start.
      entries: [...htmlPages, 'src/pages/**/*.vue'],
      include: ['vant/es', ...vantStyles()],
    },
    worker: { format: 'es' },
    build: {
      outDir: testing ? `${cacheDir}/built` : 'dist',
      target: 'es2022',
      manifest: true,
      license: { fileName: 'licenses.txt' },
      modulePreload: { polyfill: false },
      rolldownOptions: {
        input: testing ? [...htmlPages, ...samplePages] : htmlPages,
        output: { codeSplitting: fewFiles(htmlPages) },
      },
      chunkSizeWarningLimit: 1000,
    },
    server: {
      ...address,
      watch: { ignored: ['**/.cache/**', '**/dist/**', '**/test-results/**'] },
    },
    preview: address,
  }
})

function vantStyles() {
  const controls = readdirSync('node_modules/vant/es')
  return controls
    .map((control) => `vant/es/${control}/style/index`)
    .filter((style) => existsSync(`node_modules/${style}.mjs`))
}
