import { shallowRef, watch } from 'vue'
import { getAllowedFlows } from '@/api/workflow'
import { afterPaint } from '@/common/afterPaint'
import { pointText } from '@/common/position'
import { toast } from '@/platform/dialogs'
import { getLocation } from '@/platform/location'
import { networkType } from '@/platform/network'
import { storage } from '@/platform/storage'
import { getAppToken } from '../../phone/recogniseMeter'
import type { ReadingSession } from '../../session'
import type { WorkOrderFlow } from '../../actions/openWorkOrder'

/** What the screen fetches for later while the reader already looks at the customer. */
export function useOpening({ state }: ReadingSession) {
  const flows = shallowRef<WorkOrderFlow[]>([])
  const customer = () => state.item?.rowid
  watch(customer, () => afterPaint(askServers))
  watch(customer, () => afterPaint(notePosition), { once: true })

  let isAsked = false
  /** Once, with the first customer who is opened with a network. */
  function askServers() {
    if (isAsked || networkType() === 'none') return
    isAsked = true
    void getAppToken().then(tellOnce)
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

const told = new Set<string>()

/** Not at every customer: the reader may never want a photo read. */
function tellOnce(refusal?: string) {
  if (!refusal || told.has(refusal)) return
  told.add(refusal)
  toast(refusal)
}

/** Notes where the phone is for other programs that read it. Photos and readings take positions of their own. */
async function notePosition() {
  const fix = await getLocation().catch(() => undefined)
  if (fix) storage.remember('gsPosition', pointText(fix))
}

async function getFlowCode(): Promise<WorkOrderFlow[]> {
  const { records } = await getAllowedFlows()
  return (records ?? []).map(({ ddValueActual, ddValueDisplay }) => ({
    key: ddValueActual,
    title: ddValueDisplay,
  }))
}
