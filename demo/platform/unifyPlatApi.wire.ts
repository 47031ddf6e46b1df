/*
 * Sample calls for the requests of the unified platform, with fixed arguments. They sit one level
 * deeper, under `unifyPlatApi`, because the module exports its requests as members of one object.
 */
import type * as api from '@/api/unifyPlatApi'
import { unifyPlatApi } from '@/api/unifyPlatApi'
import type { Wires } from '../wire'

const terminal = 'APP'
const messageSource = 'sys'

export default {
  unifyPlatApi: {
    getLastNews: () => unifyPlatApi.getLastNews({ terminal }),
    getNewsGroup: () => unifyPlatApi.getNewsGroup({ terminal }),
    getNewsList: () =>
      unifyPlatApi.getNewsList({ keywords: '', messageSource, size: 10, page: 1, terminal }),
    getNewsRead: () => unifyPlatApi.getNewsRead({ messageSource, terminal }),
    getEnterMenu: unifyPlatApi.getEnterMenu,
    getMenuList: unifyPlatApi.getMenuList,
    getWorkorder: unifyPlatApi.getWorkorder,
    getAppVersion: () => unifyPlatApi.getAppVersion('UniAppInfo'),
    // The old password must be the user's current one, here the one all demo staff start with.
    // Success replaces it, so a repeated call for the same user is refused.
    newPassword: () => unifyPlatApi.newPassword({ oldPassword: '123456', newPassword: '654321' }),
  },
} satisfies Wires<typeof api>
