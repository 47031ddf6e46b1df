import { businessBase } from '@/http/serverAddress'
import { RequestFailed } from '@/http/failure'
import { httpUtil, MIS_BASE } from '@/http/httpUtil'
import { bodyOf, type MisReply } from '@/http/mis'
import { send } from '@/platform/http'

/** Who opens a page of the web edition, as a server knows him. */
export interface WebUser {
  ltdno?: string
  userno?: string
  username?: string
  cipher?: string
}

/** By the code that stands in the page's address. Nobody is signed in yet, so no header names a user. */
export async function loginByCode(code = '', state = ''): Promise<MisReply<WebUser>> {
  const answer = await send({
    url: `${businessBase()}${MIS_BASE}enter/login`,
    method: 'GET',
    header: { 'Content-Type': 'application/json;charset=UTF-8' },
    query: new URLSearchParams({ code, state }),
  })
  if (answer.statusCode !== 200) throw new RequestFailed(answer)
  return answer.data as MisReply<WebUser>
}

/** `data` is the JSON text of a `WebUser`; `message` tells whether it holds one. */
export type MessengerReply = MisReply<string> & { message?: string }

/** By the code that the messenger gives for its user. */
export const loginByMessenger = (code: string) =>
  bodyOf(
    httpUtil.postData<MessengerReply>('workflowN/api/dingdingService/getUserno', {
      requestParam: JSON.stringify({ code, appType: 'YS' }),
    }),
  )
