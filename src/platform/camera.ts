import Viewfinder from './camera/Viewfinder.vue'
import { chooseOne } from './dialogs'
import { showOver } from './overPages'
import { isAndroid } from './phone'

export type Source = 'camera' | 'album' | 'both'

/** Ends the choice that is still open: a browser may never tell that its picker was left. */
let abandon: (() => void) | undefined

function choose(
  source: 'camera' | 'album',
  several: boolean,
  accept: 'image/*' | 'video/*' = 'image/*',
): Promise<Blob[]> {
  abandon?.()
  return new Promise((resolve) => {
    const input = document.createElement('input')
    input.type = 'file'
    input.accept = accept
    input.multiple = several
    if (source === 'camera') input.setAttribute('capture', 'environment')
    input.hidden = true
    const end = (chosen: Blob[]) => {
      abandon = undefined
      input.remove()
      resolve(chosen)
    }
    abandon = () => end([])
    input.addEventListener('change', () => end([...(input.files ?? [])]))
    input.addEventListener('cancel', () => end([]))
    document.body.append(input)
    input.click()
  })
}

/** Whoever took his last photo with the phone's own camera gets that at once, until he turns back there. */
let prefersPhone = false

async function byPhone(): Promise<Blob | undefined> {
  const photo = (await choose('camera', false)).at(0)
  prefersPhone = photo !== undefined
  return photo
}

/** One photo from the camera, never from the album; undefined when the user cancels. */
export async function takePhoto(): Promise<Blob | undefined> {
  // Browsers without `ImageCapture` reach neither lamp nor zoom.
  if (prefersPhone || !isAndroid() || !('ImageCapture' in window)) return byPhone()
  return showOver<Blob>(Viewfinder, (end) => ({
    onTaken: end,
    onLeave: () => end(),
    onOwn: () => end(byPhone()),
  }))
}

/**
 * Pictures that the user takes or picks; none when he cancels. A file input can't hold the user to a
 * number: the caller looks at how many came.
 */
export async function pickImages(
  options: { count?: number; source?: Source } = {},
): Promise<Blob[]> {
  const several = (options.count ?? 9) > 1
  const source = await oneSource(options.source)
  if (source === 'camera') return [await takePhoto()].filter((photo) => photo !== undefined)
  return source ? choose(source, several) : []
}

/** One video; undefined when the user cancels. */
export async function pickVideo(from?: Source): Promise<Blob | undefined> {
  const source = await oneSource(from)
  return source && (await choose(source, false, 'video/*'))[0]
}

/** Newer phones offer only the album when a page asks for "a picture", so the user says which. */
async function oneSource(source: Source = 'both'): Promise<'camera' | 'album' | undefined> {
  if (source !== 'both') return source
  const choice = await chooseOne(['拍摄', '从相册选择'])
  return choice === undefined ? undefined : choice === 0 ? 'camera' : 'album'
}
