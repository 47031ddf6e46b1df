import { ref, shallowRef } from 'vue'

/** What Chromium hands over when the app can be installed; the standard types don't have it. */
interface InstallPrompt extends Event {
  prompt(): Promise<{ outcome: 'accepted' | 'dismissed' }>
}

const offer = shallowRef<InstallPrompt>()
const standalone = matchMedia('(display-mode: standalone)')
const installed = ref(standalone.matches)

addEventListener('beforeinstallprompt', (event) => {
  event.preventDefault() // the app asks where it can say what that is good for
  offer.value = event as InstallPrompt
})
addEventListener('appinstalled', () => (installed.value = true))

/** The app on the phone's home screen. */
export const homeScreen = {
  installed,
  /** Whether `install` can ask; elsewhere the browser's menu does it. */
  offered: () => offer.value !== undefined,

  async install(): Promise<void> {
    const asked = offer.value
    offer.value = undefined // one event asks once
    await asked?.prompt()
  },
}
