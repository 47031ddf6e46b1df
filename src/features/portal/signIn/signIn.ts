import { forgetOpened } from '@/common/openedTasks'
import { text } from '@/common/stored'
import { loginRoad, type LoginRoad } from '@/config/thisArea'
import { navigation } from '@/platform/navigation'
import { storage, storedText } from '@/platform/storage'
import { useUser } from '@/store/user'
import { forgetMenus } from '../menus/useMenus'
import type { Attempt, Credentials, SignInStep } from './attempt'
import {
  askAboutTasks,
  askBusiness,
  dropOtherTasks,
  logInAtBusiness,
  logInThroughBusiness,
} from './businessSteps'
import { dropOtherBills, logInAgain, logInClassically } from './classicSteps'
import { rememberReader } from './knownReaders'
import { nameReaderLater, whoSignedIn } from './nameReader'
import { keepToken, logInAtPlatform, readUserRecord } from './platformSteps'
import { onNewPushId, pushId } from './pushId'

const roads: Record<LoginRoad, SignInStep[]> = {
  platform: [logInAtPlatform, keepToken, readUserRecord, logInAtBusiness],
  businessPlatform: [
    logInThroughBusiness,
    logInAtBusiness,
    askAboutTasks,
    keepToken,
    readUserRecord,
    dropOtherTasks,
  ],
  classic: [logInClassically, dropOtherBills],
}

/** Signs in by the edition's road and opens the home tab. Rejects with the reason, leaving no token. */
export async function signIn(credentials: Credentials, ask: Attempt['ask']): Promise<void> {
  const attempt: Attempt = { ...credentials, ask }
  const toldId = pushId()
  try {
    for (const step of roads[loginRoad()]) await step(attempt)
    if (storedText('userNumber') !== attempt.account) forgetMenus()
    storage.set('userNumber', attempt.account)
    if (attempt.reader && !attempt.unnamed) rememberReader(attempt.account, attempt.reader)
    const user = whoSignedIn(attempt)
    if (storedText('histryUserno') !== text(user.userno)) forgetOpened()
    useUser().login(user)
  } catch (error) {
    if (attempt.token && storage.get('token') === attempt.token) storage.remove('token')
    throw error
  }
  void onNewPushId(toldId, () => {
    const isHere = storage.get('hasLogin') && storedText('userNumber') === attempt.account
    if (isHere) void (loginRoad() === 'classic' ? logInAgain : askBusiness)(attempt).catch(() => {})
  })
  await navigation.relaunch('/pages/newPages/home/index')
  if (attempt.unnamed) nameReaderLater(attempt)
}
