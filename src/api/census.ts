import { text } from '@/common/stored'
import type { TableRow } from '@/common/sqllite_utils/schema'
import { identity, postMis } from '@/http/mis'

/** For questions, whose names don't tell that they are some. */
const ask = <T>(path: string, asked: object) =>
  postMis<T>(`api/v1/survey/${path}`, asked, 'json', { once: false })

/** The census tasks of the user: members bear the names of the columns that they fill. */
export const downloadSurvey = () => ask<Record<string, unknown>[]>('down', identity())

type Task = TableRow<'tb_task_pc'>

/**
 * Whole task rows, which may come twice. `completeDate` is the moment of sending, without zeros before single digits.
 */
export function uploadSurvey(surveys: readonly Task[], completeDate: string) {
  const { userNo, ltdNo } = identity()
  return postMis(
    'api/v1/survey/upload',
    surveys.map((survey) => ({ ...survey, completeDate, userNo, ltdNo })),
    'json',
    { once: false },
  )
}

export interface StrayMeter {
  surveyMeterNo: string
  surveyReading: string
  surveyAddress: string
  surveyLocation: string
  meterBoxNo: string
  surveyRemark: string
  /** By their names, joined by ",". */
  runCondition: string
  surveyCaliber: string
  areaName: string
  gpspoint: string
  photoFile: string
  otherPhotoFile: string
  surveyDate: string
}

/** A meter in the field that belongs to no household. */
export function addStrayMeter(meter: StrayMeter) {
  const { userNo, ltdNo } = identity()
  return postMis('api/v1/survey/meter-add', { ...meter, userNo, ltdNo })
}

export type FoundMeter = Partial<StrayMeter> & { clientName?: string | null }

/** Meters without household, the first `pageNum` of them. */
export function findStrayMeters(searched: { meterNo?: string; address?: string }, pageNum: number) {
  const { appId: appID, ltdNo, userNo } = identity()
  const wanted = { isSplit: 1, page: 1, pageNum, meterNo: '', address: '', ...searched }
  return ask<FoundMeter[]>('meter-client-info', {
    appID,
    ltdNo,
    userNo,
    ...wanted,
  })
}

/** "2": awaits its audit, "3": audited. */
export type AuditState = '2' | '3'

/** Where surveys lie: a meter book, a community in it, and their area. */
export interface SurveyPlace {
  areaName: string
  communityNo: string
  sheetNo: string
}
export type SurveyedBook = SurveyPlace & { sheetName: string }

export function getSurveyedBooks(surveyStatus: AuditState) {
  const { ltdNo, userNo } = identity()
  const anywhere: SurveyPlace = { areaName: '', communityNo: '', sheetNo: '' }
  return ask<SurveyedBook[]>('summary', {
    ...anywhere,
    ltdNo,
    userNo,
    surveyStatus,
  })
}

/** A survey as the server has it: the task with what was found, and the ids of its photos. */
export type Survey = Partial<
  Task &
    Record<'newMobileNo' | 'fileIds' | 'otherFileIds', string | null> & {
      /** 0: nobody may decide about it, 1: only the decision is left to make. */
      isCheck: number | string | null
    }
>

export type SurveyKey = 'clientId' | 'address' | 'clientName' | 'mobileNo'

/** The surveys of one place. `key` is searched for the text, which may be empty. */
export const getSurveys = (
  { sheetNo, areaName, communityNo }: SurveyPlace,
  surveyStatus: AuditState,
  key: SurveyKey,
  sought: string,
) =>
  ask<Survey[]>('check-list', {
    ...identity(),
    sheetNo,
    areaName,
    communityNo,
    surveyStatus,
    [key]: sought,
  })

/** An audit's decision: 3 agrees, 4 rejects and needs the code of a reason. */
export type SurveyDecision = { result: 3 } | { result: 4; calcReson: string }

export const decideSurvey = (id: Survey['id'], remark: string, decision: SurveyDecision) =>
  postMis(
    'api/v1/survey/check',
    { checkUser: identity().userNo, id: text(id), remark, ...decision },
    '',
  )

export interface LastSurvey {
  surveyUserName?: string | null
  surveyUserMobile?: string | null
  surveyDate?: string | null
  /** Ids joined by ",": photos of the meter, and others. */
  fileIds?: string | null
  otherFileIds?: string | null
}

export const getLastSurvey = (clientId: string) => ask<LastSurvey>('survey-info', { clientId })

export interface LastReading {
  prevDate?: string | null
}

/** When the customer's meter was read last. */
export const getLastReadingDay = (clientId: string) =>
  ask<LastReading[]>('client-info', { clientId })
