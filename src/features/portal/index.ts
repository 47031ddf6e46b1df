/**
 * What the portal offers to the start of the app. Its pages take their parts from the files themselves, so that the
 * first one brings along only what it shows.
 */
export { endLogin } from './account/logOut'
export { openOutside } from './menus/menuRouter'
export { learnPushId } from './signIn/pushId'
export { messageAddress } from './messages/messageAction'
export { offerUpgrade } from './upgrade/checkUpgrade'
