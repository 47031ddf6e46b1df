import { mkdirSync, writeFileSync } from 'node:fs'
import { resolve } from 'node:path'
import type { Plugin } from 'vite'

/**
 * Vant's styles carry its icon font as text, and name an outside server as second source. In a file of its
 * own the font doesn't delay the first page, and the app asks nobody else for it.
 */
export function vantIconFont(cacheDir: string): Plugin {
  const file = resolve(cacheDir, 'vant-icons.woff2')
  return {
    name: 'vant-icon-font',
    enforce: 'pre',
    apply: 'build',
    transform: {
      filter: { id: /vant\/es\/icon\/index\.css$/ },
      handler(styles) {
        const [sources, font] = /src:url\(data:font\/woff2[^,]*,([^)]+)\)[^}]*/.exec(styles) ?? []
        if (!sources) this.error("Vant's icon font isn't where it was")
        mkdirSync(cacheDir, { recursive: true })
        writeFileSync(file, Buffer.from(font, 'base64'))
        return styles.replace(sources, () => `src:url(${JSON.stringify(file)}) format("woff2")`)
      },
    },
  }
}
