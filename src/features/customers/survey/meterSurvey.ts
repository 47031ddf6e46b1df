/*
 * Builds the form for surveying a meter. It starts from what is on record, so that the user
 * corrects rather than types, while the questions about what he finds start open. Some answers
 * change other fields: the meter number and the calibre follow what is said of them. Once the
 * checks are passed, the chosen options are turned into codes and sent together with the customer.
 */
import type { ClientInfo } from '@/api/customers'
import { dictionary, findEntry, optionsOf, type DictionaryKind } from '@/common/dictionary'
import { text } from '@/common/stored'
import { codes, scanned, type Form, type Option } from '@/engines/forms'
import { choices, isEntry, sendSurvey, surveyedCustomer, surveyId } from './survey'

/** Chosen from the dictionary: the label and the kind of each. */
const picked = {
  meterState: ['表身号是否可见', 'meterstate'],
  caliberState: ['口径是否相符', 'cailberstate'],
  caliber: ['水表口径', 'caliber'],
  meterType: ['水表类型', 'metertype'],
  putMeterWay: ['挂表方式', 'hang_method'],
  waterType: ['用水性质', 'watertypez'],
  otherProblem: ['其他异常', 'otherproblen'],
} as const
type Picked = keyof typeof picked

type Survey = Record<Picked, Option | undefined> &
  Record<'meterNo' | 'address' | 'phone' | 'sealNo', string>

const { pick, isPicked } = choices(picked)

/**
 * Gives undefined when the dictionary has no entry for the value on record; the field then starts
 * unchosen and the user has to pick.
 */
function onRecord(value: ClientInfo[keyof ClientInfo], pan: DictionaryKind): Option | undefined {
  const entry = findEntry(value, dictionary.kind(pan))
  return entry && optionsOf([entry])[0]
}

/** Compares a customer's meter with what the office has on record. */
export async function meterSurveyForm(): Promise<Form<Survey> | undefined> {
  const customer = await surveyedCustomer()
  if (!customer) return undefined
  const sealNo = text(customer.sealNo)
  const caliber = onRecord(customer.cliber, 'caliber')
  return {
    id: surveyId(),
    customer,
    values: {
      meterState: undefined,
      caliberState: undefined,
      caliber,
      meterType: onRecord(customer.meterType, 'metertype'),
      putMeterWay: undefined,
      waterType: undefined,
      otherProblem: undefined,
      meterNo: text(customer.meterNo),
      address: text(customer.address),
      phone: text(customer.phone),
      sealNo,
    },
    fields: [
      {
        ...pick('meterState'),
        // The third state is a number that nobody can read.
        changed(survey) {
          // Empties the number taken from the record, so that it isn't sent as if read from the
          // meter.
          if (isEntry('meterstate', 3, survey.meterState)) survey.meterNo = ''
        },
      },
      { kind: 'text', name: 'meterNo', label: '表身号：', placeholder: '必填' },
      {
        ...pick('caliberState'),
        // Entry 1 puts the calibre on record back, or keeps the present choice if none is on
        // record. Entry 2 clears it, so `isPicked('caliber')` asks for a new choice before
        // sending.
        changed(survey) {
          if (isEntry('cailberstate', 1, survey.caliberState))
            survey.caliber = caliber ?? survey.caliber
          if (isEntry('cailberstate', 2, survey.caliberState)) survey.caliber = undefined
        },
      },
      pick('caliber'),
      { kind: 'longText', name: 'address', label: '地址：', placeholder: '地址' },
      pick('meterType'),
      pick('putMeterWay'),
      pick('waterType'),
      { kind: 'phone', name: 'phone', label: '联系电话：', placeholder: '选填' },
      pick('otherProblem'),
      {
        kind: 'text',
        name: 'sealNo',
        label: '普查锁：',
        placeholder: '铅封号',
        // Depends on the seal on record, not on the field's present text; otherwise the first
        // character typed would lock the field.
        locked: () => sealNo !== '',
        aid: scanned,
      },
    ],
    actions: [
      {
        text: '提交数据',
        before: [
          isPicked('meterState'),
          isPicked('caliberState'),
          isPicked('caliber'),
          isPicked('meterType'),
          isPicked('putMeterWay'),
          isPicked('waterType'),
          isPicked('otherProblem'),
          { at: 'meterNo', text: '请填写表身号' },
          { at: 'address', text: '请填写地址' },
          { at: 'sealNo', text: '请填写铅封号' },
        ],
        // The form has no field for a remark, so an empty one goes along.
        run: (survey) => sendSurvey(customer, { ...codes(survey), remark: '' }),
      },
    ],
  }
}
