/*
 * Registers the hooks that start a demo server for the tests, point `XMLHttpRequest` at it and
 * sign a reader in anew before each test. It has to be called while tests are being collected, not
 * inside one. The returned `encrypting` then switches the signed-in reader to encrypted requests.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, beforeEach, vi } from 'vitest'
import { createDemo } from '.'
import { decrypt, encrypt, loginKey } from './cipher'
import { requestsTo } from './request.fake'

/** For tests of the app's own requests: fresh stand-in servers, and reader 1001 signed in. */
export function signedInApp() {
  const server = createServer(createDemo())
  let origin: string

  beforeAll(async () => {
    await new Promise<void>((ready) => server.listen(0, ready))
    // Port 0 lets the system choose, so the origin is known only once the server listens.
    origin = `http://localhost:${(server.address() as AddressInfo).port}`
    // Without settings the app looks for its servers on its own origin.
    vi.stubGlobal('XMLHttpRequest', requestsTo(origin))
  })
  afterAll(() => {
    server.close()
    vi.unstubAllGlobals()
  })
  beforeEach(async () => {
    // The reset comes before the login, so each test starts with a token given out after it.
    await post('/demo/reset', {})
    const login = { username: '1001', password: '123456', tenantCode: '' }
    const { token } = (await post('/business/interface/userInfo/unifyPlatLogin', login)).data
    const { storage } = await import('@/platform/storage')
    const stored = { token, userno: '1001', ltdno: '101', deptNo: '10102' }
    const platform = { userId: '881001', tenantId: '7', tenant: 'water_east', userName: '1001' }
    for (const [key, value] of Object.entries({ ...stored, ...platform })) storage.set(key, value)
  })

  /** The same reader in an edition that encrypts. */
  async function encrypting() {
    const login = { clientid: '', loginName: '1001', pwd: '123456', uuid: '', timestamp: 1 }
    const request = { encryptionData: encrypt(JSON.stringify(login), loginKey), uuid: '' }
    const { data } = await post('/business/interface/userInfo/login', request)
    // Line breaks may come as white space or as the six written characters of an escape; both have
    // to go before decrypting.
    const { cipher } = JSON.parse(decrypt(data.replace(/\s|\\u21b5/g, ''), loginKey))
    const { storage } = await import('@/platform/storage')
    const { thisArea } = await import('@/config/thisArea')
    storage.set('cipher', cipher)
    thisArea.encryptino = true
  }

  async function post(path: string, body: object) {
    const headers = { 'content-type': 'application/json' }
    return (
      await fetch(origin + path, { method: 'POST', headers, body: JSON.stringify(body) })
    ).json()
  }
  return { encrypting }
}
