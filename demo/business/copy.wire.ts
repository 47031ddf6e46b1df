import * as api from '@/api/copy'
import { identity } from '@/http/mis'
import { clientId, type Wires } from '../wire'

const book = { sheetNo: '@010201@', copyUser: '1001' }

/** A reading with every member that the app may send. */
export async function readingPacket(): Promise<api.CopyDataPacket> {
  const { data } = await api.getCopyData({ ...book, clientId, taskType: '1' })
  const { preTo, preCopyDate, copyId, scantime } = data![0] as Record<string, string>
  const reading: Required<Omit<api.CopyDataRecord, 'extendId' | 'totalFlag'>> = {
    clientId,
    preTo,
    thisTo: Number(preTo) + 9,
    preCopyDate,
    thisCopyDate: '2027-01-05 09:12:33',
    waterStatus: '1',
    taskType: 1,
    memoinfo: '',
    photoFile: '',
    basicpicno: '',
    voiceFile: '',
    videoFile: '',
    gpspoint: '',
    waterSupplement: null,
    nfccardid: null,
    basicgpspoint: null,
    extrateFee: '',
    flag: '',
    copyId,
    copyMon: scantime,
    checkManner: 1,
  }
  return { ...identity(), param: [reading] }
}

async function zeroed() {
  const { copyId } = (await readingPacket()).param[0]
  return { clientId, copyId, oldTo: '99', newTo: '0' }
}

export default {
  getSheetList: () => api.getSheetList({ sheetNo: '', copyUser: '1001', taskType: '1' }),
  getCopyData: () => api.getCopyData({ ...book, sheetNo: '', clientId: '', taskType: '4' }),
  getCopyMeterNums: api.getCopyMeterNums,
  backAssign: async () => {
    const { data = [] } = await api.getCopyData({
      ...book,
      sheetNo: '',
      clientId: '',
      taskType: '4',
    })
    return api.backAssign(String(data[0].extendId))
  },
  manualZero: async () => api.manualZero(await zeroed()),
  cancelManualZero: async () => api.cancelManualZero(await zeroed()),
  uploadCopyData: async () => api.uploadCopyData(await readingPacket()),
} satisfies Wires<typeof api>
