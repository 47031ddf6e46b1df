import type { Photo, PhotoAlbum } from '@/engines/photos'
import { savedPhoto } from '@/engines/photos'
import { files } from '@/platform/files'
import { ask, codes, scanned, stay, type Form, type Option } from '.'

export interface Answers {
  way?: Option
  maker?: Option
  contract?: Option
  work: Option[]
  newMeterNo: string
  oldTo: string
  newTo: string
  phone: string
  day: string
  moment: string
  address: string
  remark: string
  pipe: Photo[]
  dial: Photo[]
  post: Photo[]
}

const options = (...texts: string[]) => texts.map((text) => ({ text, value: text.slice(0, 2) }))
const isDone = ({ way }: Answers) => way?.text === '换新表'

/** A form with every kind of field, for tests. `send` is the server. */
export function everyKind(send: {
  photo: NonNullable<PhotoAlbum['send']>
  form(answers: object): Promise<string>
}): Form<Answers> {
  const album: PhotoAlbum = {
    keep: (image) => savedPhoto(image, 'sample'),
    forget: async ({ path }) => ({ undo: async () => {}, end: () => files.remove(path) }),
    send: send.photo,
  }
  return {
    id: 'every kind',
    customer: {
      clientId: '0102003192',
      clientName: '城东第二小学食堂',
      address: '河东街道河东路88号教学楼北侧负一层设备间',
    },
    values: {
      way: undefined,
      maker: undefined,
      contract: undefined,
      work: [],
      newMeterNo: '',
      oldTo: '',
      newTo: '0',
      phone: '',
      day: '2026-06-18',
      moment: '',
      address: '河东路88号',
      remark: '',
      pipe: [],
      dial: [],
      post: [],
    },
    fields: [
      {
        kind: 'choice',
        name: 'way',
        label: '换表方式',
        options: () => options('换新表', '不处理'),
      },
      {
        kind: 'choice',
        name: 'maker',
        label: '水表厂家',
        options: () => options('江岸仪表厂', '恒流水表', '清源智能', '北辰水表', '南岭仪表'),
        shown: isDone,
      },
      {
        kind: 'choice',
        name: 'contract',
        label: '合同编号',
        searches: '请输入合同编号',
        options: async (_, typed) =>
          options('HT-2026-001', 'HT-2026-002').filter(({ text }) => text.includes(typed)),
      },
      {
        kind: 'choices',
        name: 'work',
        label: '施工内容',
        options: () => options('沟槽开挖', '管道安装', '路面恢复', '阀门更换', '井盖更换'),
      },
      { kind: 'date', name: 'day', label: '换表日期', years: [60, 1] },
      { kind: 'date', name: 'moment', label: '到场时间', time: true },
      { kind: 'phone', name: 'phone', label: '联系电话', maxLength: 11 },
      { kind: 'longText', name: 'address', label: '地址', locked: isDone },
      { kind: 'photos', name: 'pipe', label: '管线走向照片', album, max: 9, whenFull: 'clear' },
      { kind: 'line', label: '旧表身号', text: () => '400218834', narrow: true, opensCard: true },
      { kind: 'text', name: 'newMeterNo', label: '新表身号', aid: scanned, narrow: true },
      { kind: 'number', name: 'oldTo', label: '拆表底度', narrow: true },
      { kind: 'number', name: 'newTo', label: '新表底度', narrow: true },
      { kind: 'photos', name: 'dial', label: '拆表底度照片', album, narrow: true, opensCard: true },
      { kind: 'photos', name: 'post', label: '表柱照片', album, narrow: true, max: 9 },
      { kind: 'longText', name: 'remark', label: '备注：', maxLength: 200, opensCard: true },
    ],
    actions: [
      { text: '暂存', run: async () => '暂存成功', after: stay },
      {
        text: '提交',
        before: [
          { at: 'way', text: '请选择换表方式' },
          { at: 'newMeterNo', text: '请填写新表身号', when: isDone },
          { at: 'work', text: '请选择施工内容' },
          { at: 'oldTo', text: '请填写拆表底度' },
          { at: 'dial', text: '拆表底度需要拍照片' },
          ask(),
        ],
        run: (answers) => send.form(codes(answers)),
        after: stay,
      },
    ],
  }
}
