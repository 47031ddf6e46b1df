import { defineConfig, mergeConfig, type ViteUserConfig } from 'vitest/config'
import vite from './vite.config.ts'

const unitTests: ViteUserConfig = {
  test: {
    // A test of a component asks for a page with `// @vitest-environment happy-dom` in its first line.
    environment: 'node',
    include: ['{src,demo,scripts}/**/*.test.ts'],
    // The first test of a file may wait for a busy machine to read all that it imports.
    testTimeout: 30_000,
    // What the app writes to its log matters only where something went wrong.
    silent: 'passed-only',
    // Vant's modules import their styles, which Node itself can't load.
    server: { deps: { inline: ['vant'] } },
  },
}

export default defineConfig((env) => mergeConfig(vite(env), unitTests))
