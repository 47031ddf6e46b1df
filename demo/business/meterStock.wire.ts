/*
 * Sample calls to the meter stock API, with one batch shared by meterIn and meterOut.
 */
import { getAccount } from '@/api/customers'
import * as api from '@/api/meterStock'
import { clientId, type Wires } from '../wire'

const batch = { meterType: '1', store: '', meterNos: '520119046', remark: '' }
/**
 * Asks for the current number, because displaceMeterNo refuses a pair that doesn't match and each
 * successful swap changes both.
 */
const meterOf = async (customer: string) => String((await getAccount(customer)).data![0].meterNo)

export default {
  meterIn: () => api.meterIn({ ...batch, inType: '1', factory: '1', model: '1', caliber: '20' }),
  meterOut: () => api.meterOut({ ...batch, outType: '1', workNo: '' }),
  async displaceMeterNo() {
    const neighbour = '0102003002'
    return api.displaceMeterNo({
      clientId1: clientId,
      meterNo1: await meterOf(clientId),
      clientId2: neighbour,
      meterNo2: await meterOf(neighbour),
    })
  },
} satisfies Wires<typeof api>
