import { reactive } from 'vue'
import { complain } from '@/common/problemText'
import { portalEdition } from '../edition'
import {
  isSwitchedOn,
  phoneSettings,
  switchSetting,
  type PhoneSetting,
} from '@/config/phoneSettings'
import { restart } from '@/platform/device'
import { confirm, toast } from '@/platform/dialogs'

/** To-do bills that the phone keeps for work without a network. */
interface KeptBills {
  /** What of the user's work on them no server has yet, in words. */
  waitingWords(): Promise<string>
  /** False when some of it stays: the user has been led there. */
  sendBeforeOnline(): Promise<boolean>
}

/** The switches that this utility's settings page shows, each as it is kept. */
export function useSwitches(bills: KeptBills) {
  const shown = (Object.keys(phoneSettings) as PhoneSetting[]).filter(
    (key) => phoneSettings[key].everywhere || portalEdition.settingsRows.includes(key),
  )
  const switches = reactive(
    shown.map((key) => ({ key, ...phoneSettings[key], on: isSwitchedOn(key) })),
  )

  async function change(row: (typeof switches)[number]) {
    if (row.key === 'isAgencyCheck') return AgencyChange(!row.on, bills).catch(complain)
    switchSetting(row.key, !row.on)
    row.on = !row.on
  }

  return { switches, change }
}

/** Whether to-do bills are kept on the phone is decided when the app starts. */
async function AgencyChange(offline: boolean, bills: KeptBills) {
  const question = offline
    ? '使用离线模式，需要重新启动App，是否重启应用？'
    : '是否使用在线模式，需要重新启动App，是否重启应用？'
  const waiting = offline ? '' : await bills.waitingWords()
  const content = waiting ? `${question}\n将先上传：${waiting}` : question
  if (!(await confirm({ title: '提示', content })))
    return toast(offline ? '离线失败!' : '设置在线失败!')
  if (!offline && !(await bills.sendBeforeOnline())) return
  switchSetting('isAgencyCheck', offline)
  await restart()
}
