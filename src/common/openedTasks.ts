import { storage } from '@/platform/storage'

// Where lists leave the task or bill that is tapped: for the pages that follow, and for a reload.
export const METER_TASK = 'user'
export const SUPPLY_TASK = 'infroMations'
export const DEVICE_TASK = 'deviceDetail'
export const billKeys = [
  'billDate',
  'billRow',
  'numdata',
  'billDateda',
  'billDateCopy',
  'subDataList',
  'assignee',
  'applyData',
  'surveyInfor',
  'approval',
  'checkMsgItem',
  'constructionMsgItem',
  'construtionCompanyItem',
] as const

/** The next user opens no page on what a colleague had open. */
export const forgetOpened = (): void =>
  [METER_TASK, SUPPLY_TASK, DEVICE_TASK, ...billKeys].forEach(storage.remove)
