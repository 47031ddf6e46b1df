import type { MenuEntry } from '@/api/unifyPlatApi'
import { text } from '@/common/stored'
import { navigation, NavigationError, type PageQuery } from '@/platform/navigation'
import { trustAddress } from './trustedAddresses'

const hosts: Record<string, string> = {
  inspection: '/pages/webfolder/H5secondarySupply',
  workOrder: '/pages/webfolder/H5EgWorkerOrder',
}

/** Opens a menu entry: a page of the app, a web app with a host of its own, or any other link. */
export async function toPage(entry: Pick<MenuEntry, 'menuUrl'>): Promise<void> {
  const menuUrl = text(entry.menuUrl)
  const [address = '', query = ''] = menuUrl.split('?')
  if (address.startsWith('/pages/')) {
    const { platform, ...own } = Object.fromEntries(new URLSearchParams(query))
    if (platform === 'app') return openPage(address, own)
  }
  const platform = query.split('=')[1] ?? ''
  const host = hosts[platform]
  if (!host) return openOutside(menuUrl)
  trustAddress(address)
  return openPage(host, { url: address })
}

/** Opens an address that the utility's own servers gave: it receives the user's token. */
export function openOutside(url: string): Promise<void> {
  trustAddress(url)
  return openPage('/pages/webfolder/externalChain', { url })
}

/** Anyone can print a code: its address is opened, but gets no trust by being scanned. */
export function openScanned(scanned: string): Promise<void> {
  return scanned.includes('http')
    ? openPage('/pages/webfolder/externalChain', { url: scanned })
    : navigation.open('/pages/newPages/extralText/extralText', { data: scanned })
}

/** A menu may name a page that this version of the app doesn't have: the user is told and stays where they are. */
async function openPage(path: string, query: PageQuery): Promise<void> {
  try {
    await navigation.open(path, query)
  } catch (error) {
    if (!(error instanceof NavigationError)) throw error
    if (error.reason === 'tab') await navigation.switchTab(path)
  }
}
