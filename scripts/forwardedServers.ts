import { loadEnv, type ProxyOptions } from 'vite'

/**
 * Servers that the app reaches through its own origin. `FORWARD_BUSINESS=http://10.0.0.5:8080/app` in
 * `.env` answers `/business/…` with what `http://10.0.0.5:8080/app/…` says.
 */
export function forwardedServers(): Record<string, ProxyOptions> {
  const prefix = 'FORWARD_'
  const settings = Object.entries(loadEnv('', '.', prefix)).filter(([, url]) => url)
  return Object.fromEntries(
    settings.map(([name, url]) => {
      const path = `/${name.slice(prefix.length).toLowerCase()}/`
      const { origin, pathname } = new URL(url)
      const rewrite = (asked: string) => pathname.replace(/\/?$/, '/') + asked.slice(path.length)
      return [path, { target: origin, changeOrigin: true, rewrite }]
    }),
  )
}
