import { Router } from 'express'
import type {
  FoundMeter,
  LastReading,
  LastSurvey,
  Survey as KnownSurvey,
  SurveyKey,
  SurveyedBook,
} from '../../src/api/census'
import { censusTaskColumns } from '../../src/common/sqllite_utils/schema/downloadColumns'
import { sentSurvey } from '../../src/common/sqllite_utils/schema/censusTable'
import type { Fields } from '../fields'
import { mis, Refusal, type Call } from '../strict'
import { utility, type Customer } from '../utility'
import { monthsAgo } from '../utility/calendar'
import { entryOf } from '../utility/dictionary'
import type { World } from '../world'
import { idOf } from './file'
import { customerOf, identity, pageOf, reader } from './identity'
import { picturesOf } from './pictures'
import { update } from '../update'

/** The census: who lives where, and with which meter. */
const router = Router()
export default router

type Value = string | number | null
type SurveyTask = Record<(typeof censusTaskColumns)[number], Value>
type Survey = SurveyTask &
  Partial<Record<keyof KnownSurvey | keyof LastSurvey, Value>> & { surveyStatus: '2' | '3' }

const AGREED = 3
const REJECTED = 4

interface Census {
  /** What was found, by account. */
  surveys: Map<string, Survey>
  strayMeters: FoundMeter[]
}

const census = (world: World) =>
  world.part<Census>('census', () => {
    const known = utility(world)
    const colleagues = world.staff.filter(({ userno }) => ['1002', '1003'].includes(userno))
    const surveyed = colleagues.flatMap((colleague) =>
      known
        .customersOf(colleague.userno)
        .filter(({ copyNo }) => Number(copyNo) % 10 === 0)
        .map((customer, index) => sampleSurvey(surveyTask(customer, index, colleague), index)),
    )
    return {
      surveys: new Map(surveyed.map((survey) => [String(survey.clientId), survey])),
      strayMeters: [...sampleStrayMeters],
    }
  })

router.post(
  '/api/v1/survey/down',
  mis(
    (call) => {
      const surveyor = reader(call, call.body.userNo)
      const { surveys } = census(call.world)
      return utility(call.world)
        .customersOf(surveyor.userno)
        .filter(({ copyNo }) => Number(copyNo) % 40 === 20)
        .map((customer, index) => {
          const survey = surveys.get(String(customer.clientId))
          return survey ? again(survey) : surveyTask(customer, index, surveyor)
        })
        .filter(({ status }) => [1, REJECTED].includes(Number(status)))
    },
    { encoding: 'json', fields: identity },
  ),
)

const surveyFields: Fields = {
  ...(Object.fromEntries(Object.keys(sentSurvey).map((name) => [name, 'text'])) as Fields),
  completeDate: 'filled',
  userNo: 'filled',
  ltdNo: 'text',
}

router.post(
  '/api/v1/survey/upload',
  mis<Record<string, Value>[]>(
    (call) => {
      const found = call.body.map((row) => {
        const { name, mobile } = reader(call, row.userNo)
        const { surveyMeterNo, clientId } = row
        customerOf(call, clientId)
        if (!surveyMeterNo || Number(row.finished) !== 1)
          throw new Refusal(`户号 ${clientId} 未普查`)
        const result: Partial<Survey> = {
          surveyUserName: name,
          surveyUserMobile: mobile,
          surveyDate: row.completeDate,
          fileIds: idsOf(call.world, row.photoFile),
          otherFileIds: idsOf(call.world, row.otherPhotoFile),
          isCheck: 1,
          status: 2,
          surveyStatus: '2',
        }
        return { ...row, ...result } as Survey
      })
      const { surveys } = census(call.world)
      for (const survey of found) surveys.set(String(survey.clientId), survey)
    },
    { encoding: 'json', fields: [surveyFields] },
  ),
)

const idsOf = (world: World, names: Value) =>
  String(names ?? '')
    .split(',')
    .flatMap((name) => idOf(world, name) ?? [])
    .join(',')

const place: Fields = {
  sheetNo: 'text',
  areaName: 'text',
  communityNo: 'text',
  surveyStatus: 'filled',
}

router.post(
  '/api/v1/survey/summary',
  mis(
    (call) => {
      const books = new Map<string, SurveyedBook>()
      for (const survey of found(call)) {
        const [sheetNo, communityNo, areaName] = places.map((name) => String(survey[name]))
        const sheetName = String(survey.sheetName)
        const book: SurveyedBook = { sheetNo, sheetName, communityNo, areaName }
        books.set(`${sheetNo} ${communityNo} ${areaName}`, book)
      }
      return [...books.values()]
    },
    { encoding: 'json', fields: { ...place, ltdNo: 'text', userNo: 'filled' } },
  ),
)

const columns: Record<SurveyKey, keyof SurveyTask> = {
  clientId: 'clientId',
  address: 'clientAddress',
  clientName: 'clientName',
  mobileNo: 'mobileNo',
}

router.post(
  '/api/v1/survey/check-list',
  mis(
    (call) => {
      const sought = Object.entries(columns).filter(([key]) => key in call.body)
      if (sought.length !== 1) throw new Refusal('请按一个条件查询')
      const [[key, column]] = sought
      return found(call).filter((survey) => String(survey[column] ?? '').includes(call.body[key]))
    },
    {
      encoding: 'json',
      fields: {
        ...identity,
        ...place,
        clientId: 'text?',
        address: 'text?',
        clientName: 'text?',
        mobileNo: 'text?',
      },
    },
  ),
)

const places = ['sheetNo', 'communityNo', 'areaName'] as const

/** The surveys of a place; what the body leaves empty may be anything. */
function found(call: Call): Survey[] {
  reader(call, call.body.userNo)
  const { surveyStatus, ...where } = call.body
  const named = places.filter((name) => where[name])
  return [...census(call.world).surveys.values()].filter(
    (survey) =>
      survey.surveyStatus === surveyStatus &&
      named.every((name) => String(survey[name]) === where[name]),
  )
}

router.post(
  '/api/v1/survey/check',
  mis(
    (call) => {
      const { id, checkUser, result, calcReson, remark } = call.body
      reader(call, checkUser)
      const survey = [...census(call.world).surveys.values()].find((one) => String(one.id) === id)
      if (!survey) throw new Refusal(`普查任务 ${id} 不存在`)
      if (survey.surveyStatus !== '2') throw new Refusal('该普查已审核')
      const status = Number(result)
      const reason = entryOf('calcreson', calcReson)
      if (![AGREED, REJECTED].includes(status)) throw new Refusal('审核结果不正确')
      if (status === REJECTED && !reason) throw new Refusal('请选择驳回原因')
      const backReason = status === REJECTED ? reason!.pav : null
      update(survey, { surveyStatus: '3', status, calcReson, backReason, remark })
    },
    {
      encoding: 'form',
      fields: {
        checkUser: 'filled',
        id: 'filled',
        remark: 'text',
        result: 'number',
        calcReson: 'text?',
      },
    },
  ),
)

router.post(
  '/api/v1/survey/survey-info',
  mis(
    (call): Pick<Partial<Survey>, keyof LastSurvey> => {
      customerOf(call, call.body.clientId)
      const survey = census(call.world).surveys.get(call.body.clientId)
      const { surveyUserName, surveyUserMobile, surveyDate, fileIds, otherFileIds } = survey ?? {}
      return { surveyUserName, surveyUserMobile, surveyDate, fileIds, otherFileIds }
    },
    { encoding: 'json', fields: { clientId: 'filled' } },
  ),
)

router.post(
  '/api/v1/survey/client-info',
  mis(
    (call): LastReading[] => {
      const { preCopyDate } = customerOf(call, call.body.clientId)
      return [{ prevDate: preCopyDate === null ? null : String(preCopyDate) }]
    },
    { encoding: 'json', fields: { clientId: 'filled' } },
  ),
)

router.post(
  '/api/v1/survey/meter-add',
  mis(
    (call) => {
      reader(call, call.body.userNo)
      const { strayMeters } = census(call.world)
      if (strayMeters.some(({ surveyMeterNo }) => surveyMeterNo === call.body.surveyMeterNo))
        throw new Refusal('该表身号已登记')
      strayMeters.unshift({ ...call.body, clientName: '有表无户' })
    },
    {
      encoding: 'json',
      fields: {
        surveyMeterNo: 'filled',
        surveyReading: 'filled',
        surveyAddress: 'filled',
        surveyLocation: 'text',
        meterBoxNo: 'filled',
        surveyRemark: 'text',
        userNo: 'filled',
        ltdNo: 'text',
        runCondition: 'text',
        surveyCaliber: 'filled',
        areaName: 'filled',
        gpspoint: 'text',
        photoFile: 'filled',
        otherPhotoFile: 'text',
        surveyDate: 'filled',
      },
    },
  ),
)

router.post(
  '/api/v1/survey/meter-client-info',
  mis(
    (call) => {
      const { userNo, meterNo, address, page, pageNum } = call.body
      reader(call, userNo)
      const meters = census(call.world).strayMeters.filter(
        (meter) => meter.surveyMeterNo?.includes(meterNo) && meter.surveyAddress?.includes(address),
      )
      return pageOf(meters, page, pageNum)
    },
    {
      encoding: 'json',
      fields: {
        appID: 'uuid',
        ltdNo: 'text',
        userNo: 'filled',
        isSplit: 'number',
        page: 'number',
        pageNum: 'number',
        meterNo: 'text',
        address: 'text',
      },
    },
  ),
)

const codeOf = (value: Value) => String(value ?? '').split(':')[0]

function surveyTask(
  customer: Customer,
  index: number,
  { name, mobile, userno }: { name: string; mobile: string; userno: string },
): SurveyTask {
  const known = Object.fromEntries(
    censusTaskColumns.map((column) => [column, customer[column as keyof Customer] ?? null]),
  ) as SurveyTask
  const isRejected = index % 5 === 0
  const told: Partial<SurveyTask> = {
    id: Number(userno) * 1000 + index,
    copyUserName: name,
    copyUserMobile: mobile,
    areaName: customer.cbyf,
    communityNo: `XQ${customer.sheetNo}`,
    caliber: customer.cliber,
    clientAddress: customer.address,
    meterAddress: customer.sbwz,
    waterType: codeOf(customer.waterType),
    waterStatus: codeOf(customer.waterState),
    userState: codeOf(customer.userState),
    sealNo: customer.qfh,
    thisTo: customer.preTo,
    gpspoint: null,
    planDate: monthsAgo(0, 28),
    assignDate: monthsAgo(0, 1 + (index % 9)),
    businessOffice: '城东营业所',
    remoteMode: '1',
    models: '1',
    surveyType: index % 3 ? '1' : '2',
    backReason: isRejected ? '照片不清' : null,
    calcReson: isRejected ? '1' : null,
    status: isRejected ? REJECTED : 1,
    finished: 0,
    isupload: 0,
  }
  return { ...known, ...told }
}

/** A rejected survey goes back with what was found. */
const again = (survey: Survey): SurveyTask => ({
  ...(Object.fromEntries(
    censusTaskColumns.map((column) => [column, survey[column] ?? null]),
  ) as SurveyTask),
  finished: 0,
  isupload: 0,
})

/** What a colleague found before the day began; some of it is audited. */
function sampleSurvey(task: SurveyTask, index: number): Survey {
  const isAudited = index % 3 === 2
  const differs = index % 3 === 1
  const [meter, surroundings] = [1, 2].map((period) =>
    picturesOf({ ...task, preCopyDate: monthsAgo(1) } as unknown as Customer, period).join(),
  )
  const result: Partial<Survey> = {
    surveyMeterNo: task.meterNo,
    surveyReading: String(Number(task.thisTo) + 9),
    surveyAddress: task.clientAddress,
    surveyLocation: task.meterAddress,
    surveyCaliber: differs ? '25' : task.caliber,
    meterCondition: '相符',
    caliberCondition: differs ? '不相符' : '相符',
    secondSupply: '0',
    hangMethod: '墙表',
    isConnect: '是',
    runCondition: '无',
    gpspoint: '118.790123,32.070321',
    remark: differs ? '现场为DN25表' : null,
    surveyUserName: task.copyUserName,
    surveyUserMobile: task.copyUserMobile,
    surveyDate: monthsAgo(0, 2),
    fileIds: meter,
    otherFileIds: surroundings,
    isCheck: 1,
    backReason: null,
    calcReson: null,
    status: isAudited ? AGREED : 2,
  }
  return { ...task, ...result, surveyStatus: isAudited ? '3' : '2' }
}

const sampleStrayMeters = ['青石巷', '粮站弄', '新村路'].flatMap((street, place) =>
  Array.from({ length: 9 }, (_, index): FoundMeter => ({
    clientName: '有表无户',
    surveyMeterNo: String(418990000 + place * 100 + index),
    surveyCaliber: index % 4 ? '15' : '20',
    surveyReading: String(120 + index * 37),
    surveyAddress: `${street}${index * 2 + 3}号院内`,
    surveyLocation: index % 2 ? '户外表井' : '门前左侧',
    meterBoxNo: `BX${place + 1}${index}`,
    runCondition: '有表无户',
    areaName: '01',
    surveyRemark: '',
    surveyDate: monthsAgo(1, 10 + index).replaceAll('-', ''),
  })),
)
