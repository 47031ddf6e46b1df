import { registerMp3Encoder } from '@mediabunny/mp3-encoder'
import { BufferTarget, MediaStreamAudioTrackSource, Mp3OutputFormat, Output } from 'mediabunny'

export interface VoiceRecording {
  /** Ends it and gives what was said. */
  finish(): Promise<Blob>
  /** Ends it and forgets it. */
  drop(): Promise<void>
}

/** Enough for speech, and small on a slow line. */
const BITS_PER_SECOND = 64_000

let ready = false

/**
 * Records from the microphone as MP3, which every player opens: the browser's own recorder writes other formats.
 * Rejects when the phone gives no microphone.
 */
export async function recordVoice(): Promise<VoiceRecording> {
  if (!ready) registerMp3Encoder()
  ready = true
  const stream = await navigator.mediaDevices.getUserMedia({ audio: { channelCount: 1 } })
  const release = () => stream.getTracks().forEach((track) => track.stop())
  try {
    const target = new BufferTarget()
    const output = new Output({ format: new Mp3OutputFormat(), target })
    const [track] = stream.getAudioTracks() as MediaStreamAudioTrack[]
    const source = new MediaStreamAudioTrackSource(track, {
      codec: 'mp3',
      bitrate: BITS_PER_SECOND,
    })
    output.addAudioTrack(source)
    await output.start()
    return {
      async finish() {
        try {
          await output.finalize()
        } finally {
          release()
        }
        return new Blob([target.buffer!], { type: 'audio/mpeg' })
      },
      async drop() {
        release()
        await output.cancel()
      },
    }
  } catch (error) {
    release()
    throw error
  }
}
