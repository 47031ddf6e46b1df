export type RearCamera = Awaited<ReturnType<typeof openRearCamera>>

/** Shows in `video` what the camera at the phone's back sees. Fails where there is none, or none for this app. */
export async function openRearCamera(
  video: HTMLVideoElement,
  { width, height }: { width: number; height: number },
) {
  const film = (deviceId?: string) =>
    navigator.mediaDevices.getUserMedia({
      video: {
        ...(deviceId ? { deviceId: { exact: deviceId } } : { facingMode: 'environment' }),
        width: { ideal: width },
        height: { ideal: height },
      },
    })
  const known = await mainLens()
  let stream = await film(known)
  const main = known ?? (await mainLens()) // the browser names them only to whoever may use them
  if (main !== known) {
    stream.getVideoTracks()[0].stop()
    stream = await film(main)
  }
  const [track] = stream.getVideoTracks()
  const close = () => track.stop()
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
    close,
  }
}

/** Of several lenses Android's browsers open the last one, which may not focus. The first is the main one. */
async function mainLens(): Promise<string | undefined> {
  const cameras = await navigator.mediaDevices.enumerateDevices()
  return cameras.find(({ label }) => /^camera2? 0, facing back/.test(label))?.deviceId
}
