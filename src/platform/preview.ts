import { shallowRef } from 'vue'
import { closeOnAnyBackKey, onRelaunch } from './navigation'

const close = shallowRef<() => void>()

onRelaunch(() => close.value?.())
closeOnAnyBackKey({ isOpen: () => close.value !== undefined, close: () => close.value?.() })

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
        close.value = undefined
        closed()
      },
    }) as { close(): void } | undefined
    close.value = () => preview?.close()
  })
}
