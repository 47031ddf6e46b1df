import { text } from '@/common/stored'
import { codes, scanned, type Form, type Option } from '@/engines/forms'
import { businessPhotos, type Photo } from '@/engines/photos'
import { choices, isEntry, kind, sendSurvey, surveyedCustomer, surveyId } from './survey'

/** Chosen from the dictionary: the label and kind of each, and whether its first entry is the usual one. */
const picked = {
  waterType: ['用水性质', 'ysxz'],
  waterState: ['用水状态', 'waterstatus'],
  caliber: ['水表口径', 'caliber'],
  factory: ['水表厂家', 'factory'],
  meterType: ['水表类型', 'metertype'],
  meterState: ['表身号是否可见', 'meterstate', 'usual'],
  violationsWater: ['违规用水', 'violationswater', 'usual'],
  waterQualityProblem: ['水质问题', 'waterqualityproblem', 'usual'],
  waterPressure: ['水压', 'waterpressure', 'usual'],
  totalBrake: ['水表井内总闸', 'totalbrake'],
  pushOverValve: ['表前加密阀', 'pushovervalve'],
  meterWellType: ['水表井类型', 'meterwelltype', 'usual'],
  sealState: ['铅封', 'sealstate', 'usual'],
  meterWellCondition: ['水表井状况', 'meterwellcondition', 'usual'],
  otherProblem: ['其他异常', 'otherproblen'],
  areaLevel: ['第一分区', 'partitionname1'],
} as const
type Picked = keyof typeof picked

type Typed =
  | ('meterNo' | 'address' | 'meterAddress' | 'phone' | 'thisTo' | 'boxNumber')
  | ('thirdZone' | 'remark')

type Survey = Record<Picked | 'partiTionName', Option | undefined> &
  Record<Typed, string> & { photoAddr: Photo[] }

const { pick, isPicked } = choices(picked)

/** Staff know these by their codes. */
const natures = () =>
  kind(picked.waterType[1]).map(({ text, value }) => ({ text: `${value}:${text}`, value }))

const usual = () =>
  Object.fromEntries(
    Object.entries(picked).map(([name, [, pan, first]]) => [name, first && kind(pan)[0]]),
  ) as Record<Picked, Option | undefined>

/** Which second zones there are depends on the first zone. */
const secondZones = ({ areaLevel }: Survey) =>
  kind(isEntry('partitionname1', 1, areaLevel) ? 'partitionname3' : 'partitionname2')

/** The long survey: the meter, the water, the well in which the meter lies, and its zone. */
export async function wendrackSurveyForm(): Promise<Form<Survey> | undefined> {
  const customer = await surveyedCustomer()
  if (!customer) return undefined
  const installDate = text(customer.installDate)
  const sealNo = text(customer.sealNo)
  return {
    id: surveyId(),
    customer,
    values: {
      ...usual(),
      partiTionName: undefined,
      meterNo: '',
      address: text(customer.address),
      meterAddress: text(customer.meterAddress),
      phone: text(customer.linkPhone),
      thisTo: text(customer.thisTo),
      boxNumber: text(customer.metersbox),
      thirdZone: text(customer.thirdZone),
      remark: text(customer.remark),
      photoAddr: [],
    },
    fields: [
      { kind: 'longText', name: 'address', label: '地址：', placeholder: '地址' },
      { kind: 'text', name: 'meterAddress', label: '水表位置：', placeholder: '水表位置' },
      { ...pick('waterType'), options: natures },
      pick('waterState'),
      { kind: 'phone', name: 'phone', label: '联系电话：', placeholder: '选填' },
      { ...pick('caliber'), opensCard: true },
      pick('factory'),
      pick('meterType'),
      {
        ...pick('meterState'),
        // The third state is a number that nobody can read.
        changed(survey) {
          if (isEntry('meterstate', 3, survey.meterState)) survey.meterNo = ''
        },
      },
      {
        kind: 'text',
        name: 'meterNo',
        label: '表身号：',
        aid: sealNo ? undefined : scanned,
      },
      { kind: 'line', label: '安装日期：', text: () => installDate },
      { kind: 'text', name: 'thisTo', label: '本期行至：', placeholder: '必填' },
      { ...pick('violationsWater'), opensCard: true },
      pick('waterQualityProblem'),
      pick('waterPressure'),
      { ...pick('totalBrake'), opensCard: true },
      pick('pushOverValve'),
      pick('meterWellType'),
      { kind: 'number', name: 'boxNumber', label: '水表箱水表数：', placeholder: '请输入' },
      pick('sealState'),
      pick('meterWellCondition'),
      pick('otherProblem'),
      {
        ...pick('areaLevel'),
        opensCard: true,
        changed: (survey) => void (survey.partiTionName = undefined),
      },
      {
        kind: 'choice',
        name: 'partiTionName',
        label: '第二分区：',
        options: secondZones,
        lacks: ({ areaLevel }) => (areaLevel ? undefined : '请选择第一分区'),
      },
      { kind: 'text', name: 'thirdZone', label: '第三片区：', placeholder: '第三片区' },
      { kind: 'longText', name: 'remark', label: '备注：', opensCard: true },
      {
        kind: 'photos',
        name: 'photoAddr',
        label: '照片：',
        source: 'camera',
        album: businessPhotos(text(customer.clientId)),
      },
    ],
    actions: [
      {
        text: '提交数据',
        before: [
          isPicked('meterState'),
          {
            at: 'meterNo',
            text: '请填写表身号',
            when: ({ meterState }) => isEntry('meterstate', 1, meterState),
          },
          isPicked('waterState'),
          isPicked('meterType'),
          isPicked('caliber'),
          isPicked('waterType'),
          { at: 'address', text: '请填写地址' },
          { at: 'thisTo', text: '请填写本期行至' },
          isPicked('violationsWater'),
          isPicked('waterQualityProblem'),
          isPicked('waterPressure'),
          isPicked('totalBrake'),
          isPicked('pushOverValve'),
          isPicked('areaLevel'),
          { at: 'partiTionName', text: '请选择第二分区' },
          isPicked('meterWellType'),
          { at: 'boxNumber', text: '请填写水表箱水表数' },
          isPicked('sealState'),
          isPicked('meterWellCondition'),
          isPicked('otherProblem'),
          { at: 'thirdZone', text: '请输入第三片区' },
        ],
        run: (survey) =>
          // The server takes these members even where this survey doesn't ask for them.
          sendSurvey(customer, {
            difArea: 'zv',
            caliberState: '',
            putMeterWay: '',
            sealNo,
            installDate,
            ...codes(survey),
          }),
      },
    ],
  }
}
