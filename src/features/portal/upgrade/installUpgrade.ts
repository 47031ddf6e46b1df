import { toast, withLoading } from '@/platform/dialogs'
import { send } from '@/platform/http'
import { installPackage } from '@/platform/install'

/** A package is large, and out there the network may be slow. */
const LONGEST_DOWNLOAD = 5 * 60_000

const failed = (text: string) => toast(text, { duration: 1500 })

/** Downloads an app package and hands it to the phone's installer. The installed version runs on. */
export async function installUpgrade(url: string, waiting = '正在下载文件...'): Promise<void> {
  const answer = await withLoading(waiting, async (loading) => {
    const answer = await send({
      url,
      method: 'GET',
      header: {},
      responseType: 'arraybuffer',
      timeout: LONGEST_DOWNLOAD,
      onProgress: (share) =>
        loading.say(share ? `已下载 ${Math.floor(share * 100)}%` : '已连接到服务器'),
    })
    loading.say('下载完成')
    return answer
  })
  if (answer.statusCode !== 200) return failed('更新失败')
  try {
    await installPackage(new Blob([answer.data as ArrayBuffer]), 'velmora.apk')
  } catch {
    failed('安装失败')
  }
}
