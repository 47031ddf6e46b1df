import { addStrayMeter } from '@/api/census'
import { showTimeYMD } from '@/common/util'
import { ask, codes, scanned, type Aid, type Form, type Option } from '@/engines/forms'
import { businessPhotos, type Photo } from '@/engines/photos'
import { accepted } from '@/http/mis'
import { entries } from './surveyAnswers'
import { firstOf, notePoint, overrule, type PhotoPoints } from './photoPoints'
import { pointHere, waitForPlace, type Placed } from './surveyPosition'

interface StrayMeter extends Placed {
  points: PhotoPoints
  surveyMeterNo: string
  surveyCaliber?: Option
  surveyReading: string
  surveyLocation: string
  meterBoxNo: string
  areaName?: Option
  runCondition: Option[]
  surveyRemark: string
  photoFile: Photo[]
  otherPhotoFile: Photo[]
}

/** The server wants the conditions by their names. */
const conditions = () => entries('运行情况').map(({ text }) => ({ text, value: text }))
const STRAY = { text: '有表无户', value: '有表无户' }

/** Takes the place anew. An address that can't be found stays as it was typed. */
const placed: Aid<StrayMeter> = {
  icon: 'place',
  async bring(found) {
    const here = await waitForPlace()
    if (!here) return undefined
    found.gpspoint = here.gpspoint
    overrule(found.points, found.photoFile, here.gpspoint)
    return here.surveyAddress || undefined
  },
}

/** A meter in the field that belongs to no household. */
export function strayMeter(): Form<StrayMeter> {
  async function place(found: StrayMeter, photo?: Photo): Promise<void> {
    await notePoint(found.points, found.gpspoint, found.photoFile, photo!, pointHere)
    found.gpspoint = firstOf(found.points, found.photoFile) ?? found.gpspoint
  }
  const photos = {
    kind: 'photos' as const,
    album: businessPhotos(),
    perPick: 3,
    max: 9,
    whenFull: 'clear and pick' as const,
  }
  return {
    id: 'stray meter',
    isNew: true,
    values: {
      surveyMeterNo: '',
      surveyCaliber: undefined,
      surveyReading: '',
      surveyAddress: '',
      gpspoint: '',
      points: {},
      surveyLocation: '',
      meterBoxNo: '',
      areaName: undefined,
      runCondition: [STRAY],
      surveyRemark: '',
      photoFile: [],
      otherPhotoFile: [],
    },
    fields: [
      {
        kind: 'text',
        name: 'surveyMeterNo',
        label: '普查表身号',
        placeholder: '请输入普查表身号',
        aid: scanned,
      },
      {
        kind: 'choice',
        name: 'surveyCaliber',
        label: '普查口径',
        options: () => entries('水表口径'),
      },
      { kind: 'number', name: 'surveyReading', label: '水表行至', placeholder: '请输入行至' },
      {
        kind: 'longText',
        name: 'surveyAddress',
        label: '普查地址',
        placeholder: '请输入普查地址',
        aid: placed,
      },
      { kind: 'text', name: 'surveyLocation', label: '水表位置', placeholder: '请输入水表位置' },
      { kind: 'text', name: 'meterBoxNo', label: '表箱号', placeholder: '请输入表箱号' },
      { kind: 'choice', name: 'areaName', label: '片区', options: () => entries('片区') },
      {
        kind: 'choices',
        name: 'runCondition',
        label: '运行情况',
        marked: true,
        options: conditions,
        changed({ runCondition }) {
          if (!runCondition.some(({ value }) => value === STRAY.value)) runCondition.unshift(STRAY)
        },
      },
      { kind: 'longText', name: 'surveyRemark', label: '备注:', placeholder: '请输入备注' },
      {
        name: 'photoFile',
        label: '表情况（必填，最少三张）',
        marked: true,
        opensCard: true,
        ...photos,
        changed: place,
      },
      { name: 'otherPhotoFile', label: '其他情况', ...photos },
    ],
    actions: [
      {
        text: '提交',
        before: [
          ask(),
          { at: 'surveyMeterNo', text: '请输入普查表身号' },
          { at: 'surveyCaliber', text: '请选择普查口径' },
          { at: 'surveyReading', text: '请输入水表行至' },
          { at: 'surveyAddress', text: '普查地址为空' },
          { at: 'meterBoxNo', text: '请输入表箱号' },
          { at: 'areaName', text: '请选择片区' },
          {
            at: 'photoFile',
            text: '表情况 至少三张照片',
            wrong: ({ photoFile }) => photoFile.length < 3,
          },
        ],
        async run({ points: _, ...found }) {
          // The last point that the phone remembers may be that of another meter.
          const gpspoint = found.gpspoint || (await pointHere())
          await accepted(addStrayMeter({ ...codes(found), gpspoint, surveyDate: showTimeYMD() }))
          return '提交成功'
        },
      },
    ],
  }
}
