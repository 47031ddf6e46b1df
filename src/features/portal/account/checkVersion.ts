import { getNewestVersion, getUniAppVersion } from '@/api/system'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { number, text } from '@/common/stored'
import { portalEdition } from '../edition'
import { settings } from '@/config/settings'
import { appVersion } from '@/platform/device'
import { confirm, withLoading } from '@/platform/dialogs'
import { UNSENT } from '@/common/tasks'
import { readUpdateInfo } from '../upgrade/appUpdateInfo'
import { checkByHand } from '../upgrade/checkUpgrade'
import { installUpgrade } from '../upgrade/installUpgrade'

const waiting = '下载文件...'
const title = '更新提示'
const asking = <T>(request: Promise<T>) =>
  withLoading('检测中...', () => request).catch(() => undefined)

/** "版本检测" of the account page. */
export const checkVersion = () =>
  portalEdition.versionSource === 'business' ? askBusinessServer() : askPlatform()

/** Asks anew, unlike the mine tab; here every update can be declined. */
async function askPlatform(): Promise<void> {
  const { version } = readUpdateInfo(text((await asking(getNewestVersion()))?.value))
  await checkByHand({ version }, waiting)
}

/** The business server itself knows whether this version is old. */
async function askBusinessServer(): Promise<void> {
  const answer = await asking(getUniAppVersion(settings.appId, appVersion.name))
  if (!answer || (Number(answer.code) !== 1 && number(answer.data) <= 0))
    return checkByHand({}, waiting)
  const content = '有新版本，请务必升级完成再进行操作!'
  if (!(await confirm({ title, content, cancelText: undefined }))) return
  if (await agreesToLoseReadings()) await installUpgrade(waiting)
}

async function agreesToLoseReadings(): Promise<boolean> {
  const [unsent] = await selectSql(`select 1 from tb_task where ${UNSENT} limit 1`)
  const content = '尚有未上传的抄表数据，如果更新系统将会丢失数据，是否继续更新?'
  return !unsent || confirm({ title, content })
}
