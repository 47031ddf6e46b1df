import { MIS_BASE, URL_BASE } from '@/http/httpUtil'
import { postMis } from '@/http/mis'

/** The size of a newer app package. */
export const getUniAppVersion = (appid: string, version: string) =>
  postMis<number | string>('system/getUniAppVersion', { appid, version })

export const packageAddress = `${URL_BASE}${MIS_BASE}system/downFileUniApp`

/** The agreement with the user. */
export const readAgreement = () => postMis<string>('system/readTxtFile', { type: '3' })
