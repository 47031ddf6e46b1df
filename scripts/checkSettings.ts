import { loadEnv, runnerImport, type Plugin } from 'vite'
import type { AreaConfig } from '../src/config/tenants'

const payment = ['VITE_PAYMENT_WECHAT_URL', 'VITE_PAYMENT_ALIPAY_URL']

/** Stops a build whose settings would reach no server. A good one warns of sample links on printed notices. */
export function checkSettings(): Plugin {
  const settings = loadEnv('production', '.', 'VITE_')
  return {
    name: 'check-settings',
    apply: 'build',
    enforce: 'post',
    config() {
      demandReachable(settings)
      demandLoginKey(settings)
    },
    async configResolved({ resolve }) {
      const app = { configFile: false, resolve: { alias: resolve.alias } } as const
      const { module } = await runnerImport<Edition>('./src/config/thisArea.ts', app)
      demandKey(module.thisArea)
    },
    closeBundle: () => samplesIn(settings).forEach((sample) => console.warn(sample)),
  }
}

interface Edition {
  thisArea: AreaConfig
}

/** The key of an edition that encrypts comes with the login at the business server, and with no other. */
export function demandKey({
  name,
  encryptino,
  unifyPlat,
  unifyPlatGoInterface,
}: Partial<AreaConfig>): void {
  if (encryptino && (unifyPlat || unifyPlatGoInterface))
    throw new Error(`${name}: encryptino needs unifyPlat and unifyPlatGoInterface off`)
}

/** Business servers seal the login with 128 bits: with any other key nobody could sign in. */
export function demandLoginKey({ VITE_LOGIN_KEY: key }: Record<string, string>): void {
  if (key && Buffer.byteLength(key) !== 16)
    throw new Error('VITE_LOGIN_KEY: the key of the encrypted login has 16 characters')
}

/** Phones get the app by HTTPS, and from there a browser calls nobody by plain HTTP. */
export function demandReachable(settings: Record<string, string>): void {
  const plain = Object.keys(settings).filter(
    (name) => !payment.includes(name) && /^http:/i.test(settings[name]),
  )
  if (plain.length)
    throw new Error(
      `${plain.join(', ')}: an app from HTTPS can't call http://… Leave the setting empty and let the ` +
        'web server forward its path: docs/nginx.conf.',
    )
}

export const samplesIn = (settings: Record<string, string>): string[] =>
  payment
    .filter((name) => !settings[name])
    .map(
      (name) => `${name} is not set: printed notices carry a sample link, by which nobody can pay.`,
    )
