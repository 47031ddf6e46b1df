import { loadEnv } from 'vite'

const samples = ['VITE_PAYMENT_WECHAT_URL', 'VITE_PAYMENT_ALIPAY_URL']

/**
 * Stops a build that would reach no server: phones get the app by HTTPS, and from there a browser calls nobody by
 * plain HTTP. Gives what else the deployment should know.
 */
export function checkSettings(settings = loadEnv('production', '.', 'VITE_')): string[] {
  const plain = Object.keys(settings).filter(
    (name) => !samples.includes(name) && /^http:/i.test(settings[name]),
  )
  if (plain.length)
    throw new Error(
      `${plain.join(', ')}: an app from HTTPS can't call http://… Leave the setting empty and let the ` +
        'web server forward its path: README.md, "Put it on phones".',
    )
  return samples
    .filter((name) => !settings[name])
    .map(
      (name) => `${name} is not set: printed notices carry a sample link, by which nobody can pay.`,
    )
}
