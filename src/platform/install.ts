const MANIFEST = 'AndroidManifest.xml'
const SLICE = 1 << 20

/**
 * Hands a downloaded app to the phone. Only a whole app package passes: the phone's installer compares
 * its signature with that of the installed app, which nothing would do for bare web code.
 */
export async function installPackage(file: Blob, name: string): Promise<void> {
  if (!(await isAppPackage(file))) throw new Error('Not an app package')
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}

/** A ZIP file that names an app's manifest among its files. */
async function isAppPackage(file: Blob): Promise<boolean> {
  if (!(await latin1(file.slice(0, 4))).startsWith('PK\x03\x04')) return false
  for (let at = 0; at < file.size; at += SLICE) {
    // The name may lie across the border of two slices.
    if ((await latin1(file.slice(at, at + SLICE + MANIFEST.length))).includes(MANIFEST)) return true
  }
  return false
}

const latin1 = async (part: Blob) => new TextDecoder('latin1').decode(await part.arrayBuffer())
