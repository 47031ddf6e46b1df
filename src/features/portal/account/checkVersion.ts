import { getNewestVersion, getUniAppVersion } from '@/api/system'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { number, text } from '@/common/stored'
import { portalEdition } from '../edition'
import { settings } from '@/config/settings'
import { appVersion } from '@/platform/device'
import { confirm, toast, withLoading } from '@/platform/dialogs'
import { UNSENT } from '@/common/tasks'
import { readUpdateInfo } from '../upgrade/appUpdateInfo'
import { byHand, checkUpgrade, findsNewApp } from '../upgrade/checkUpgrade'
import { installUpgrade } from '../upgrade/installUpgrade'

const waiting = '下载文件...'
const title = '更新提示'
const asking = <T>(request: Promise<T>) => withLoading('检测中...', () => request)

/** "版本检测" of the account page. An answer that doesn't come or can't be read says nothing. */
export async function checkVersion(): Promise<void> {
  if (await findsNewApp()) return
  const check = portalEdition.versionSource === 'business' ? askBusinessServer : askPlatform
  await check().catch(() => {})
}

/** Asks anew, unlike the mine tab; here every update can be declined. */
const askPlatform = () =>
  checkUpgrade({
    ...byHand,
    waiting,
    async newest() {
      const { version } = readUpdateInfo(text((await asking(getNewestVersion())).value))
      return { version }
    },
  })

/** The business server itself knows whether this version is old. */
async function askBusinessServer() {
  const { code, data } = await asking(getUniAppVersion(settings.appId, appVersion.name))
  if (Number(code) !== 1 && number(data) <= 0) return toast('无版本更新', { duration: 1500 })
  const content = '有新版本，请务必升级完成再进行操作!'
  if (!(await confirm({ title, content, cancelText: undefined }))) return
  if (await agreesToLoseReadings()) await installUpgrade(waiting)
}

async function agreesToLoseReadings(): Promise<boolean> {
  const [unsent] = await selectSql(`select 1 from tb_task where ${UNSENT} limit 1`)
  const content = '尚有未上传的抄表数据，如果更新系统将会丢失数据，是否继续更新?'
  return !unsent || confirm({ title, content })
}
