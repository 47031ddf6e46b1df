/** What DingTalk offers to a page that runs inside its client. */
interface DingTalk {
  env: { platform: string }
  ready(run: () => void): void
  biz: { navigation: { setTitle(options: { title: string }): void } }
  runtime: {
    permission: {
      requestAuthCode(options: {
        corpId: string
        onSuccess(result: { code: string }): void
        onFail(problem: unknown): void
      }): void
    }
  }
}

function client(): DingTalk | undefined {
  const { dd } = window as { dd?: DingTalk }
  return dd && dd.env.platform !== 'notInDingTalk' ? dd : undefined
}

let loading: Promise<void> | undefined

function script(src: string): Promise<void> {
  const element = Object.assign(document.createElement('script'), { src })
  document.head.append(element)
  return new Promise((loaded, failed) =>
    Object.assign(element, { onload: loaded, onerror: failed }),
  )
}

/** The messenger in whose client the app may run. */
export const messenger = {
  /** Brings in the messenger's own script, without which nothing of it is there. */
  async load(address: string): Promise<void> {
    if (!address || 'dd' in window) return
    loading ??= script(address).catch(() => void (loading = undefined))
    await loading
  },

  isHost: (): boolean => client() !== undefined,

  /** Runs once the messenger can be asked; never where the app runs without it. */
  ready: (run: () => void): void => client()?.ready(run),

  /** Shows the title in the messenger's own bar; elsewhere there is no such bar. */
  setTitle: (title: string): void => client()?.biz.navigation.setTitle({ title }),

  /** A code by which a server learns, once, who uses the messenger. Rejects with what the messenger says. */
  loginCode(corpId: string): Promise<string> {
    const host = client()
    return new Promise((resolve, reject) => {
      if (!host) return reject(new Error('The app runs outside the messenger'))
      const ask = () =>
        host.runtime.permission.requestAuthCode({
          corpId,
          onSuccess: ({ code }) => resolve(code),
          onFail: reject,
        })
      host.ready(ask)
    })
  },
}
