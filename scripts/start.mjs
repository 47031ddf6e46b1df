// Everything from a fresh clone to the open app: `npm start`.
import { createServer } from 'node:net'
import { installDependencies } from './dependencies.mjs'

const port = await freePort(Number(process.env.PORT) || 5173)
process.env.PORT = String(port)
installDependencies()

const vite = await import('vite')
const server = await vite.createServer()
await server.listen()

console.log('\nVelmora runs at')
for (const url of [...server.resolvedUrls.local, ...server.resolvedUrls.network])
  console.log(`  ${url}`)
console.log('\nSample account: 1001, password: 123456, captcha: 8888')

async function freePort(wanted) {
  for (let port = wanted; port < wanted + 100; port++) if (await isFree(port)) return port
  throw new Error(`No free port from ${wanted} on`)
}

function isFree(port) {
  return new Promise((tell) => {
    const probe = createServer()
    probe.once('error', () => tell(false))
    probe.listen(port, () => probe.close(() => tell(true)))
  })
}
