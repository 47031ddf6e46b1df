import { thisArea } from '@/config/thisArea'
import { canCall } from '@/platform/http'
import { storedText } from '@/platform/storage'

/** The business server's base: the edition's, or the server that was typed in on the login page. */
export function businessBase(): string {
  return typedBase() ?? thisArea.URL_BASE
}

/** A typed server speaks plain HTTP, which no browser lets a page from HTTPS call. */
export const isServerTypable = (): boolean => canCall(`${thisArea.http}:`)

export function typedBase(): string | undefined {
  const ip = storedText('ip')
  const port = storedText('port')
  return ip && port && isServerTypable() ? `${thisArea.http}://${ip}:${port}/` : undefined
}

/** Whether an address belongs to the business server or its workflow engine; one server may hold others beside them. */
export const isBusinessServer = (url: string): boolean =>
  [thisArea.MIS_BASE, thisArea.WORKFLOW_BASE].some((path) => url.startsWith(businessBase() + path))

/** A path part that comes from outside: it can't leave its place in the address. */
export function pathPart(value: string | number): string {
  return encodeURIComponent(value)
}
