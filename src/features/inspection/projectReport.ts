import { addProjectInfo } from '@/api/inspection'
import { dictionary, optionsOf } from '@/common/dictionary'
import { text } from '@/common/stored'
import { code, codes, type Check, type Field, type Form, type Option } from '@/engines/forms'
import { businessPhotos, type Photo } from '@/engines/photos'
import { accepted } from '@/http/mis'
import { storage } from '@/platform/storage'

interface Report {
  clientId: string
  address: string
  managetype?: Option
  applyreson: string
}
interface InspectorsReport extends Report {
  photos: Photo[]
}

/** Whom the page that opened the form spoke of. */
const handedOver = () =>
  storage.get<{ clientId?: unknown; address?: unknown; checkid?: unknown } | ''>('managetype') || {}

const first = (): Report => {
  const { clientId, address } = handedOver()
  return { clientId: text(clientId), address: text(address), managetype: undefined, applyreson: '' }
}

const fields: Field<Report>[] = [
  { kind: 'number', name: 'clientId', label: '户号：', placeholder: '请添加户号' },
  { kind: 'longText', name: 'address', label: '地址：', placeholder: '请添加地址' },
  {
    kind: 'choice',
    name: 'managetype',
    label: '类型：',
    marked: true,
    options: () => optionsOf(dictionary.kind('maintaintype'), '请选择'),
  },
  {
    kind: 'longText',
    name: 'applyreson',
    label: '申请原因：',
    placeholder: '请添加原因',
    maxLength: 200,
  },
]

const checks = {
  clientId: { at: 'clientId', text: '请填写户号' },
  address: { at: 'address', text: '请填写地址' },
  reason: { at: 'applyreson', text: '请填写申请原因' },
  type: { at: 'managetype', text: '请选择类型', wrong: ({ managetype }) => !code(managetype) },
} satisfies Record<string, Check<Report>>

/** A repair that a customer's meter needs. */
export const projectReport = (): Form<Report> => ({
  id: `project report ${first().clientId}`,
  isNew: !first().clientId,
  values: first(),
  fields,
  actions: [
    {
      text: '提交数据',
      before: [checks.clientId, checks.address, checks.reason],
      async run(report) {
        await accepted(addProjectInfo(codes(report)))
        return '提交成功'
      },
    },
  ],
})

/** The id of an inspection's report, under which its draft is found. */
export const reportOn = (checkid: string) => `inspector's report ${checkid}`

/** A repair that an inspector found on his way: with photos, and not always at a customer's. */
export function inspectorsReport(): Form<InspectorsReport> {
  const checkid = text(handedOver().checkid)
  const { clientId } = first()
  return {
    id: reportOn(checkid),
    isNew: !clientId,
    values: { ...first(), photos: [] },
    fields: [
      ...fields,
      {
        kind: 'photos',
        name: 'photos',
        label: '上传图片：',
        source: 'camera',
        max: 9,
        album: businessPhotos(clientId),
      },
    ],
    actions: [
      {
        text: '提交数据',
        before: [checks.address, checks.reason, checks.type],
        async run(report) {
          const { photos: filename, ...answers } = codes(report)
          await accepted(addProjectInfo({ ...answers, checkid, filename }))
          return '提交成功'
        },
      },
    ],
  }
}
