const sounds = new Map<string, HTMLAudioElement>()

/** Plays a short sound from its start. Silent where the phone refuses: a sound never stops work. */
export function play(url: string): void {
  let sound = sounds.get(url)
  if (!sound) sounds.set(url, (sound = new Audio(url)))
  sound.currentTime = 0
  sound.play().catch(() => {})
}
