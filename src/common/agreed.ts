import { failureText } from '@/http/failure'
import { isOk, type MisReply } from '@/http/mis'
import { toast, withLoading } from '@/platform/dialogs'

/** What the user is told of a change that the server took, and of what came from there. */
export const SUBMITTED = '数据提交成功'
export const DOWNLOADED = '数据下载成功'

/** The server's reply when it agreed. Any other outcome is shown in words and gives undefined. */
export async function agreed<T>(
  request: Promise<MisReply<T>>,
  loading?: string,
): Promise<MisReply<T> | undefined> {
  const answer = request.catch((error: Error): MisReply<T> => ({ msg: error.message }))
  const reply = await (loading ? withLoading(loading, () => answer) : answer)
  if (isOk(reply)) return reply
  toast(failureText({ data: reply }), { icon: 'fail' })
  return undefined
}
