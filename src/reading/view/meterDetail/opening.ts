import { shallowRef } from 'vue'
import { getAllowedFlows } from '@/api/workflow'
import { pointText } from '@/common/position'
import { getLocation } from '@/platform/location'
import { networkType } from '@/platform/network'
import { storage } from '@/platform/storage'
import { getAppToken } from '../../recognition'
import type { WorkOrderFlow } from '../workOrder'

/** What the screen fetches for later while the reader already looks at the customer. */
export function useOpening() {
  const flows = shallowRef<WorkOrderFlow[]>([])
  // The watermark of the photos names the place.
  getLocation().then(
    (fix) => storage.set('gsPosition', pointText(fix)),
    () => {},
  )
  if (networkType() !== 'none') {
    // A refusal is told when the reader wants a photo read.
    void getAppToken()
    getFlowCode().then((found) => (flows.value = found), console.error)
  }
  return { flows }
}

async function getFlowCode(): Promise<WorkOrderFlow[]> {
  const { records } = await getAllowedFlows()
  return (records ?? []).map(({ ddValueActual, ddValueDisplay }) => ({
    key: ddValueActual,
    title: ddValueDisplay,
  }))
}
