import { computed } from 'vue'
import { unifyPlatApi } from '@/api/unifyPlatApi'
import { number } from '@/common/stored'
import { useReply } from '../useReply'

/** Whether messages wait, for the dot at the bell. */
export function useUnread() {
  const groups = useReply(() => unifyPlatApi.getNewsGroup({ terminal: 'APP' }), [], {
    everyShow: true,
  })
  const unread = computed(() => groups.value.some(({ num }) => number(num) > 0))
  return unread
}
