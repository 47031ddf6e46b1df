export type RearCamera = Awaited<ReturnType<typeof openRearCamera>>

/** Shows in `video` what the camera at the phone's back sees. Fails where there is none, or none for this app. */
export async function openRearCamera(
  video: HTMLVideoElement,
  shape: Pick<MediaTrackConstraints, 'width' | 'height' | 'aspectRatio'>,
) {
  async function film(deviceId?: string): Promise<MediaStream> {
    const lens = deviceId ? { deviceId: { exact: deviceId } } : { facingMode: 'environment' }
    // A browser that makes the picture fit may cut off a third of what an upright phone sees.
    const video = { ...shape, ...lens, resizeMode: 'none' }
    const open = () => navigator.mediaDevices.getUserMedia({ video })
    return open().catch(async (error: DOMException) => {
      if (error.name !== 'NotReadableError') throw error
      // While another camera is closing, that of another app or another lens, a phone may open none.
      await new Promise((resolve) => setTimeout(resolve, 500))
      return open()
    })
  }
  const known = await mainLens()
  let stream = await film(known)
  const main = known ?? (await mainLens()) // the browser names them only to whoever may use them
  const [first] = stream.getVideoTracks()
  if (main && main !== first.getSettings().deviceId) {
    first.stop()
    stream = await film(main)
  }
  const [track] = stream.getVideoTracks()
  function close() {
    track.onended = null // the browser keeps the track: with it, each closed viewfinder would stay in memory
    track.stop()
  }
  video.srcObject = stream
  await video.play().catch((error) => {
    close()
    throw error
  })
  const can = (track.getCapabilities?.() ?? {}) as { torch?: boolean; zoom?: { max: number } }
  return {
    hasLamp: 'torch' in can,
    /** So many times larger it can show what it sees. */
    largest: can.zoom?.max ?? 1,
    /** All extras at once: what a camera isn't told again it may forget. */
    adjust: (extras: { torch?: boolean; zoom?: number }) =>
      track.applyConstraints({ advanced: [extras as MediaTrackConstraintSet] }),
    /** The phone takes it away: another app wants it, or the user no longer allows it. */
    onLost: (run: () => void) => void (track.onended = run),
    close,
  }
}

/** Of several lenses Android's browsers open the last one, which may not focus. The first is the main one. */
async function mainLens(): Promise<string | undefined> {
  const cameras = await navigator.mediaDevices.enumerateDevices()
  return cameras.find(({ label }) => /^camera2? 0, facing back/.test(label))?.deviceId
}
