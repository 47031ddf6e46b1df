import { Router, type Request } from 'express'

const path = '/platform/qtv-mobile-api/outside/'

/** Where the web apps beside the app live: on the origin by which the app was opened. */
export function outsideAddress(request: Request): string {
  return `${request.protocol}://${request.get('host')}${path}`
}

/** A web app that says by which name it was opened, with what, and whether its user is known. */
export function outsideApps(): Router {
  const router = Router()
  router.get('/outside/:name', (request, response) => {
    const { token, ...query } = request.query
    const user = request.app.locals.world.sessions.get(String(token ?? '').split('?')[0])
    const rows = Object.entries({ 用户: user?.name ?? '未登录', ...query })
    response.type('html').send(page(String(request.params.name), rows))
  })
  for (const [file, title, text] of legalPages)
    router.get(`/app/${file}`, (_request, response) => {
      response.type('html').send(page(title, [['说明', text]]))
    })
  return router
}

const legalPages = [
  ['PrivacyPolicy.html', '隐私政策', '示例服务器的隐私政策：样例数据只保存在本机。'],
  ['serviceAgreement.html', '服务协议', '示例服务器的服务协议：仅供试用。'],
]

function page(title: string, rows: [string, unknown][]): string {
  const list = rows.map(([name, value]) => `<dt>${safe(name)}<dd>${safe(String(value))}`).join('')
  return `<!doctype html><html lang="zh-CN"><meta charset="utf-8">
<meta name="viewport" content="width=device-width,initial-scale=1"><title>${safe(title)}</title>
<style>
  body { margin: 0; padding: 24px 16px; font: 16px/1.5 Roboto, "Noto Sans SC", sans-serif; color: #13212e }
  h1 { font-size: 22px } dl { display: grid; grid-template-columns: 88px 1fr; gap: 8px } dt { color: #5f6e7c }
  dd { margin: 0; overflow-wrap: anywhere }
</style>
<h1>${safe(title)}</h1><dl>${list}</dl></html>`
}

const safe = (text: string) => text.replace(/[&<>"]/g, (letter) => `&#${letter.charCodeAt(0)};`)
