import { loadEnv, type ProxyOptions } from 'vite'

/**
 * Servers that the app reaches through its own origin. `FORWARD_BUSINESS=http://10.0.0.5:8080/app` in
 * `.env` answers `/business/…` with what `http://10.0.0.5:8080/app/…` says.
 */
export function forwardedServers(
  settings = loadEnv('', '.', 'FORWARD_'),
): Record<string, ProxyOptions> {
  const { FORWARD_BUSINESS: business } = settings
  // Where one server answers for everything, the app asks below "/api/".
  const all = { ...(business && { FORWARD_API: folder(business) + 'api/' }), ...settings }
  const named = Object.entries(all).filter(([, url]) => url)
  return Object.fromEntries(
    named.map(([name, url]) => {
      const path = `/${name.slice('FORWARD_'.length).toLowerCase()}/`
      const { origin, pathname } = new URL(url)
      const rewrite = (asked: string) => folder(pathname) + asked.slice(path.length)
      return [path, { target: origin, changeOrigin: true, rewrite }]
    }),
  )
}

const folder = (path: string) => path.replace(/\/?$/, '/')
