import { gcj02ToBd09 } from '@/platform/datum'
import { withLoading } from '@/platform/dialogs'
import { getLocation, type Fix } from '@/platform/location'

/** The phone's present BD-09 point, for which the user waits; undefined without a fix. */
export async function waitForPoint(): Promise<Fix | undefined> {
  const fix = await withLoading('请稍等...', () =>
    getLocation({ type: 'gcj02' }).catch(() => undefined),
  )
  return fix && gcj02ToBd09(fix)
}
