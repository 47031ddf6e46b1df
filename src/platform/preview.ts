/** Shows pictures over the whole screen: swipe for the next, pinch to zoom, tap to close. */
export async function previewImages(urls: string[], start = 0): Promise<void> {
  const [{ showImagePreview }] = await Promise.all([
    import('vant'),
    import('vant/es/image-preview/style'),
  ])
  showImagePreview({ images: urls, startPosition: start, loop: true, closeOnPopstate: true })
}
