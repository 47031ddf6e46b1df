import { thisArea } from '@/config/thisArea'
import { storedText } from '@/platform/storage'

/** The business server's base: the edition's, or the server that was typed in on the login page. */
export function businessBase(): string {
  return typedBase() ?? thisArea.URL_BASE
}

export function typedBase(): string | undefined {
  const ip = storedText('ip')
  const port = storedText('port')
  return ip && port ? `${thisArea.http}://${ip}:${port}/` : undefined
}

/** A path part that comes from outside: it can't leave its place in the address. */
export function pathPart(value: string | number): string {
  return encodeURIComponent(value)
}
