import { toast } from '@/platform/dialogs'
import { showOnMap } from '@/platform/location'

/** Shows a GCJ-02 place in the phone's map app, or says that there is none. */
export async function openMap(place: Parameters<typeof showOnMap>[0]): Promise<void> {
  if (!(await showOnMap(place))) toast('手机上没有地图应用')
}
