import { storage } from '@/platform/storage'

interface Switch {
  label: string
  detail?: string
  /** Every utility's settings page shows it; the others are named by the edition. */
  everywhere?: true
  /** How on and off are kept, where it isn't true and false. */
  kept?: readonly [on: string, off: string]
}

/** What the user of this phone can switch on, in the order of the settings page. Until then it is off. */
const table = {
  isUploadCopyMeter: {
    label: '保存后自动上传',
    detail: '抄表操作保存后，由系统自动上传。',
    everywhere: true,
  },
  isAutoCopyMeter: {
    label: '抄表保存自动跳转',
    detail: '抄表操作保存后，自动跳转到下一户。',
    everywhere: true,
    kept: ['2', '1'],
  },
  listupfortypecheck: {
    label: '是否循环表册抄表下载数据',
    detail: '是否循环表册抄表下载数据',
  },
  copymeterabnormal: { label: '是否开启抄表异常提醒', detail: '开启抄表30%异常提醒' },
  gpsFencecheck: { label: '开启GPS围栏设置' },
  isAgencyCheck: {
    label: '待办任务是否离线',
    detail: '离线后下载待办任务到本地库，无网络时也可办理提交，有网络时可以统一上传',
  },
  isShowMakeMeter: {
    label: '是否显示补充水量输入',
    detail: '设置显示后抄表中将会显示补充水量输入',
  },
  isshouupdate: { label: '关闭自动检测App升级' },
  showK: { label: '是否启用自定义键盘', detail: '设置后将使用自定义键盘' },
  Identify: { label: '是否使用拍照识别功能' },
  showS: { label: '是否启用滑动抄表', detail: '设置后将开启滑动抄表' },
} satisfies Record<string, Switch>

export type PhoneSetting = keyof typeof table

export const phoneSettings: Readonly<Record<PhoneSetting, Switch>> = table

const keptAs = (key: PhoneSetting, on: boolean) => {
  const [whenOn, whenOff] = phoneSettings[key].kept ?? [true, false]
  return on ? whenOn : whenOff
}

/** Other programs write these, too: any text for "on", and the 2 also as a number. */
export function isSwitchedOn(key: PhoneSetting): boolean {
  const value = storage.get(key)
  const { kept } = phoneSettings[key]
  return kept ? String(value) === kept[0] : Boolean(value) && value !== 'false'
}

export const switchSetting = (key: PhoneSetting, on: boolean): void =>
  storage.set(key, keptAs(key, on))
