/*
 * Calls both ways of signing in on the web with sample codes.
 */
import * as api from '@/api/webEntry'
import type { Wires } from '../wire'

export default {
  loginByCode: () => api.loginByCode('web-1001', 'home'),
  loginByMessenger: () => api.loginByMessenger('ding-1001'),
} satisfies Wires<typeof api>
