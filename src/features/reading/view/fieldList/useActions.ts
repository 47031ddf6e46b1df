import { nextTick } from 'vue'
import { chooseFrom } from '@/common/chooseFrom'
import { coded } from '@/common/coded'
import type { Coded } from '@/common/dictionary'
import { flag } from '@/common/stored'
import { chooseOne } from '@/platform/dialogs'
import { cancelDeFine, changeField, editOf, setUsertype } from '../../actions/changeCustomer'
import type { ActionName } from '../../parts/readingMenu'
import type { TaskRow } from '../../row'
import type { ReadingSession } from '../../session'
import { markPlace } from '../../actions/markPlace'
import { commonActions, type EveryAction, type ReadingActions } from '../../actions/readingActions'
import { forms } from '../../actions/changeForms'
import { links } from '../../actions/links'
import { showCost, usrtPrint } from '../../actions/savedFee'
import { startFlow } from '../../actions/startFlow'
import type { useKeys } from './useKeys'

async function showPop(session: ReadingSession) {
  const { profile, state } = session
  const nameOf = ({ pam, pav }: Coded) => (profile.stateChange === 'coded' ? coded(pam, pav) : pav)
  const chosen = await chooseFrom(state.codes.waterstatus, nameOf, '用水状态')
  if (chosen) await setUsertype(session, chosen)
  return chosen !== undefined
}

async function baserice(session: ReadingSession) {
  const chosen = await chooseOne(['否', '是'], '强制基价')
  if (chosen !== undefined) await changeField(session, editOf(session, 'basePrice'), String(chosen))
}

async function cancelZero(session: ReadingSession) {
  if (await session.services.screen.confirm('是否取消归零')) await cancelDeFine(session)
}

/** The customer as the printed notice tells him: before the save with what is typed. */
function onPaper({ state }: ReadingSession, openedAt: string): TaskRow | undefined {
  const { item, thisTO, usedWater } = state
  if (!item || flag(item.finished)) return item
  return { ...item, thisTO, byyl: usedWater ?? '', thisCopyDate: openedAt }
}

/** Everything that a field, an icon or the menu can start. */
export function useActions(
  session: ReadingSession,
  keys: ReturnType<typeof useKeys>['actions'],
  typeReading: () => void,
  own?: ReadingActions,
) {
  const openedAt = session.services.now()

  const everywhere: EveryAction = {
    ...commonActions,
    ...links,
    ...forms,
    async showPop(session) {
      if (!(await showPop(session))) return
      // A question that has just closed gives the cursor back to the pencil first.
      await nextTick()
      typeReading()
    },
    baserice,
    cancelZero,
    showCost,
    usrtPrint,
    startFlow,
    upDateGps: (session) => markPlace(session),
    async buletooth() {
      const row = onPaper(session, openedAt)
      if (row) await session.services.notice?.(row)
    },
    ...keys,
  }
  const actions: ReadingActions = { ...everywhere, ...own }

  return { openedAt, actions, run: (does: ActionName) => void actions[does]?.(session) }
}
