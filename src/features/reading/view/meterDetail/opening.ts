import { shallowRef, watch } from 'vue'
import { getAllowedFlows } from '@/api/workflow'
import { afterPaint } from '@/common/afterPaint'
import { networkType } from '@/platform/network'
import { getAppToken } from '../../phone/recogniseMeter'
import type { ReadingSession } from '../../session'
import type { WorkOrderFlow } from '../../actions/openWorkOrder'

/** What the screen fetches for later while the reader already looks at the customer. */
export function useOpening({ state }: ReadingSession) {
  const flows = shallowRef<WorkOrderFlow[]>([])
  const customer = () => state.item?.rowid
  watch(customer, () => afterPaint(askServers))

  let isAsked = false
  /** Once, with the first customer who is opened with a network. */
  function askServers() {
    if (isAsked || networkType() === 'none') return
    isAsked = true
    // A refusal is told when the reader wants a photo read.
    void getAppToken()
    getFlowCode().then(
      (found) => (flows.value = found),
      (error) => {
        isAsked = false
        console.error(error)
      },
    )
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
