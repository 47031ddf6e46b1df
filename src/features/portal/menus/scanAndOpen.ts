import { openScanned } from './menuRouter'

/** Reads a code with the camera and opens what it says. */
export async function scanAndOpen(): Promise<void> {
  const scanner = await import('@/platform/scanner')
  const scanned = await scanner.scan({ cameraOnly: true })
  if (scanned) await openScanned(scanned)
}
