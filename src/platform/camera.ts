import { chooseOne } from './dialogs'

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
    input.multiple = several && source === 'album'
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

/** One photo from the camera, never from the album; undefined when the user cancels. */
export async function takePhoto(): Promise<Blob | undefined> {
  return (await choose('camera', false))[0]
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
