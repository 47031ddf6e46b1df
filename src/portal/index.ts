/**
 * What the portal offers to the start of the app and to other rooms. Its pages take their parts from
 * the files themselves, so that the first page brings along only what it shows.
 */
export { openOutside, openScanned, toPage } from './menus/menuRouter'
export { isTrusted, trustAddress } from './menus/trustedAddresses'
export { addressOf, operate } from './messages/messageAction'
export { checkUpgrade, type UpgradeCheck } from './upgrade/checkUpgrade'
export { installUpgrade } from './upgrade/installUpgrade'
