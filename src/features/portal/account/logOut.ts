import { navigation } from '@/platform/navigation'
import { useUser } from '@/store/user'

export function logOut(): Promise<void> {
  useUser().logout()
  return navigation.relaunch('/pages/user/login')
}
