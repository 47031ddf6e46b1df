import * as api from '@/api/census'
import { sentSurvey } from '@/common/sqllite_utils/schema/censusTable'
import { clientId, type Wires } from '../wire'

const place = { areaName: '', communityNo: '', sheetNo: '' }
const row = Object.fromEntries(Object.keys(sentSurvey).map((column) => [column, null]))
const task = { ...row, clientId, surveyMeterNo: '418800001', finished: 1 }

const meter: api.StrayMeter = {
  surveyMeterNo: '418999999',
  surveyReading: '0',
  surveyAddress: '青石巷9号',
  surveyLocation: '',
  meterBoxNo: 'BX-1',
  surveyRemark: '',
  runCondition: '有表无户',
  surveyCaliber: '15',
  areaName: '01',
  gpspoint: '',
  photoFile: '20270105/1001-1.jpg',
  otherPhotoFile: '',
  surveyDate: '20270105',
}

async function awaiting(index: number) {
  const { data = [] } = await api.getSurveys(place, '2', 'clientId', '')
  return data[index].id
}

export default {
  downloadSurvey: api.downloadSurvey,
  uploadSurvey: () => api.uploadSurvey([task as never], '2027-1-5 9:7:3'),
  addStrayMeter: () => api.addStrayMeter(meter),
  findStrayMeters: () => api.findStrayMeters({ meterNo: '4189' }, 20),
  getSurveyedBooks: () => api.getSurveyedBooks('2'),
  getSurveys: () => api.getSurveys(place, '3', 'mobileNo', ''),
  decideSurvey: async () =>
    api.decideSurvey(await awaiting(0), '重拍', { result: 4, calcReson: '1' }),
  getLastSurvey: () => api.getLastSurvey(clientId),
  getLastReadingDay: () => api.getLastReadingDay(clientId),
} satisfies Wires<typeof api>
