import { computed, ref, shallowRef, watch } from 'vue'
import type { MenuEntry } from '@/api/unifyPlatApi'
import { useMenuList } from './useMenus'

/** Found even where the server's menus leave them out. */
const fixed: MenuEntry[] = [
  { menuName: '修改密码', menuUrl: '/pages/user/changePassword?platform=app' },
  { menuName: '消息中心', menuUrl: '/pages/newPages/notice/index?platform=app' },
]

/** All menu entries, narrowed by each change of the words and whole again once they are cleared. */
export function useMenuSearch() {
  const groups = useMenuList()
  const all = computed(() => [...groups.value.flatMap(({ menus }) => menus), ...fixed])
  const words = ref('')
  const found = shallowRef(all.value)

  watch(words, (typed) => {
    found.value = (typed ? found : all).value.filter(({ menuName }) => menuName.includes(typed))
    if (!typed) void groups.load()
  })
  watch(all, (entries) => {
    found.value = entries.filter(({ menuName }) => menuName.includes(words.value))
  })

  return { words, found }
}
