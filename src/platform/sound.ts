const sounds = new Map<string, HTMLAudioElement>()

/** Plays a short sound from its start. Silent where the phone refuses: a sound never stops work. */
export function play(url: string): void {
  let sound = sounds.get(url)
  if (!sound) sounds.set(url, (sound = new Audio(url)))
  sound.currentTime = 0
  sound.play().catch(() => {})
}

let tones: AudioContext | undefined

/** Plays tones one after the other, each so many hertz high and milliseconds long. */
export function beep(...melody: readonly (readonly [hertz: number, ms: number])[]): void {
  tones ??= new AudioContext()
  void tones.resume()
  let at = tones.currentTime
  for (const [hertz, ms] of melody) {
    const tone = new OscillatorNode(tones, { type: 'square', frequency: hertz })
    // A square wave is heard in a noisy street; at full strength it hurts in a quiet store.
    tone.connect(new GainNode(tones, { gain: 0.2 })).connect(tones.destination)
    tone.start(at)
    tone.stop((at += ms / 1000))
  }
}
