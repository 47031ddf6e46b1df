import { onAnyBackKey, onRelaunch } from './navigation'

let close: (() => void) | undefined

onRelaunch(() => close?.())
onAnyBackKey(() => {
  const open = close !== undefined
  close?.()
  return open
})

/** Shows pictures over the whole screen: swipe for the next, pinch to zoom, tap to close. Settles then. */
export async function previewImages(urls: string[], start = 0): Promise<void> {
  const [{ showImagePreview }] = await Promise.all([
    import('vant/es/image-preview'),
    import('vant/es/image-preview/style'),
  ])
  await new Promise<void>((closed) => {
    const preview = showImagePreview({
      images: urls,
      startPosition: start,
      loop: true,
      showIndex: true,
      closeOnPopstate: false,
      onClose: () => {
        close = undefined
        closed()
      },
    }) as { close(): void } | undefined
    close = () => preview?.close()
  })
}
