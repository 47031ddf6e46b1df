import { identity, postMis } from '@/http/mis'

/** The census tasks of the user: members bear the names of the columns that they fill. */
export const downloadSurvey = () =>
  postMis<Record<string, unknown>[]>('api/v1/survey/down', identity())
