import { chooseFrom } from '@/common/chooseFrom'
import { toast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import type { ReadingSession } from '../session'

/** Starts one of the workflows that are open to readers, for the customer on screen. */
export async function startFlow({ state, services }: ReadingSession): Promise<void> {
  const { item } = state
  const flows = storage.get<{ flowcode: string; text: string }[]>('copyflowcode') ?? []
  if (!flows.length) return toast('暂无可办理的业务')
  const flow = await chooseFrom(flows, ({ text }) => text, '业务办理')
  if (!flow) return
  await services.screen.open('/pages/data/handleForm', {
    flowcode: flow.flowcode,
    cardno: '',
    title: flow.text,
    userClientId: item?.clientId,
  })
}
