import { IconMapPin } from '@tabler/icons-vue'
import type { Survey } from '@/api/census'
import { text } from '@/common/stored'
import type { Line } from '@/engines/records'
import { meaning } from './surveyAnswers'
import { showMeter } from './showMeter'

const coded = (member: keyof Survey, caption: string) => (survey: Survey) =>
  meaning(caption, survey[member])

export const surveyCustomer = ({ clientId, clientName, clientAddress: address }: Survey) => ({
  clientId,
  clientName,
  address,
})

/** What the office knows about a customer. */
export const customerLines: Line<Survey, 'place'>[] = [
  [
    { label: '口径', shows: 'caliber', names: 'caliber' },
    { label: '欠费周期', shows: 'arrearsNum' },
  ],
  [
    { label: '表身号', shows: 'meterNo' },
    { label: '上期行至：', shows: 'thisTo' },
  ],
  { label: '手机号', shows: 'mobileNo', does: 'call' },
  { label: '用户地址', shows: 'clientAddress', does: 'place' },
  { label: '用户状态', shows: coded('userState', '用户状态') },
  { label: '小区号：', shows: 'communityNo' },
  { label: '片区', shows: 'areaName' },
  { label: '水表类型:', shows: coded('meterType', '水表类型') },
  { label: '用水性质', shows: coded('waterType', '用水类别') },
  { label: '水表厂家', shows: coded('factory', '厂家') },
  { label: '抄表员', shows: 'copyUserName' },
  { label: '表册号', shows: 'sheetNo' },
  { label: '抄表员电话', shows: 'copyUserMobile', does: 'call' },
  { label: '铅封号', shows: 'sealNo' },
  { label: '计划完成时间', shows: 'planDate' },
]

export const place = {
  icon: IconMapPin,
  run: ({ clientName, basicgpspoint, gpspoint }: Survey) =>
    showMeter(text(clientName), basicgpspoint, gpspoint),
}
