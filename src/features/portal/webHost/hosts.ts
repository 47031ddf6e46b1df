import { settings } from '@/config/settings'
import { absoluteUrl } from '@/platform/http'
import {
  back,
  getPosition,
  inspectData,
  toWorkbench,
  photoForSlot,
  uploadAndKeep,
  type Command,
} from './hostCommands'
import {
  asInspection,
  asLink,
  asOwnApp,
  asWorkOrder,
  unsigned,
  type Signature,
} from './hostAddress'

/** One kind of page that shows an outside web page. */
export interface Host {
  title?: string
  /** The address; without one the page's query gives it. */
  home?: string
  /** The page comes with the app, and so needs no network. */
  onPhone?: boolean
  sign: Signature
  /** What the web page may ask the app for, by the name of the command. */
  commands: Record<string, Command>
}

const camera = { back, upload: photoForSlot }

export const externalChain: Host = { sign: asLink, commands: camera }
export const webView: Host = { sign: unsigned, commands: {} }
export const workOrder: Host = { title: '工单', sign: asWorkOrder, commands: camera }
export const secondarySupply: Host = {
  title: '二供H5交互',
  sign: asInspection,
  commands: { back, upload: uploadAndKeep, getPosition, inspectData },
}

export const engineering = ownApp('工程安装', settings.engineeringUrl, 'pages/engineering/index')
export const inspectionList = ownApp('H5交互列表', settings.inspectionUrl, '#/micros/h5-task')
export const inspectionDevice = ownApp(
  'H5交互列表详情',
  settings.inspectionUrl,
  '#/micros/h5-device-info',
)

/** A page that lies beside the app, at a path of its own. */
export function ownPage(title: string, path: string): Host {
  return { title, home: absoluteUrl(path), onPhone: true, sign: unsigned, commands: {} }
}

/** A web app whose address is a setting; the number 1 is all it ever says: "I am done". */
function ownApp(title: string, base: string, page: string): Host {
  const home = absoluteUrl(base) + page
  return { title, home, sign: asOwnApp, commands: { 1: toWorkbench } }
}
