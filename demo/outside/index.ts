import { resolve } from 'node:path'
import { Router, type Request, type RequestHandler } from 'express'

/** Where the web apps beside the app live: on the origin by which the app was opened. */
export function outsideAddress(request: Request): string {
  return `${request.protocol}://${request.get('host')}/platform/qtv-mobile-api/outside/`
}

/** One small web app answers for all of them: it shows what it was told and uses the bridge to the app. */
export const outsideApp: RequestHandler = (_request, response) => {
  response.sendFile(resolve('demo/outside/app.html'))
}

export function outsideApps(): Router {
  const router = Router()
  router.get('/outside/{*page}', outsideApp)
  router.get(
    '/app/PrivacyPolicy.html',
    smallPrint('隐私政策', '样例数据只保存在本机，不会发送给任何人。'),
  )
  router.get('/app/serviceAgreement.html', smallPrint('服务协议', '本服务仅供试用和测试。'))
  return router
}

function smallPrint(title: string, text: string): RequestHandler {
  return (_request, response) => {
    response.type('html').send(`<!doctype html><html lang="zh-CN"><meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1"><title>${title}</title>
<body style="margin: 24px 16px; font: 16px/1.6 sans-serif"><h1>${title}</h1><p>${text}</p></html>`)
  }
}
