import { settings } from '@/config/settings'
import { absoluteUrl } from '@/platform/http'
import { navigation } from '@/platform/navigation'
import type { TaskRow } from '../row'

/** A flow of the workflow platform that a reader may start for a customer. */
export interface WorkOrderFlow {
  key: string
  title: string
}

/** Opens the flow's form, which is a page of the web application for work orders. */
export function toOrder(row: TaskRow, { key, title }: WorkOrderFlow): Promise<void> {
  const { clientId, meterNo, waterType, hostuserno } = row
  const query = new URLSearchParams({
    processDefinitionKey: key,
    title,
    formValue: JSON.stringify({ clientId, meterNo, waterType, hource_number: hostuserno }),
  })
  // The page that opens this address appends a "?": behind the "&" it falls into none of these values.
  const url = `${absoluteUrl(settings.workOrderUrl)}?${query}&`
  return navigation.open('/pages/webfolder/H5EgWorkerOrder', { url })
}
