import { computed, reactive, ref } from 'vue'
import { isShutOut, unifyPlatApi } from '@/api/unifyPlatApi'
import { text } from '@/common/stored'
import type { RequestFailed } from '@/http/failure'
import { toast, withLoading } from '@/platform/dialogs'
import { logOut } from './logOut'
import { passwordRule } from './passwordRule'

/** The change of the user's own password. The typed texts live only as long as the page. */
export function useNewPassword() {
  const form = reactive({ oldPwd: '', newPwd: '', isNewPwd: '' })
  const pwdLevel = ref('2')
  const rule = computed(() => passwordRule(pwdLevel.value))
  /** What is wrong, and with which field. */
  const problem = ref<{ field: keyof typeof form; text: string }>()
  const busy = ref(false)

  function check(): typeof problem.value {
    const { oldPwd, newPwd, isNewPwd } = form
    if (!oldPwd) return { field: 'oldPwd', text: '请输入当前密码！' }
    if (!newPwd) return { field: 'newPwd', text: '请输入新密码！' }
    if (!rule.value.obeys(newPwd)) return { field: 'newPwd', text: rule.value.text }
    if (!isNewPwd) return { field: 'isNewPwd', text: '请确认密码！' }
    if (isNewPwd !== newPwd) return { field: 'isNewPwd', text: '两次输入密码不一致！' }
  }

  async function submit() {
    problem.value = check()
    if (problem.value) return
    const passwords = { oldPassword: form.oldPwd, newPassword: form.newPwd }
    busy.value = true
    try {
      await withLoading('提交中...', () => unifyPlatApi.newPassword(passwords))
    } catch (error) {
      return toast((error as RequestFailed).message, { icon: 'fail' })
    } finally {
      busy.value = false
    }
    toast('修改成功！', { icon: 'success' })
    await logOut()
  }

  unifyPlatApi.getAppVersion('PWD_LEVEL').then(
    (setting) => (pwdLevel.value = text(setting.value) || pwdLevel.value),
    // Without an answer the usual level counts.
    ({ message }: RequestFailed) => {
      if (isShutOut()) problem.value = { field: 'oldPwd', text: message }
    },
  )
  return { form, rule, problem, busy, submit }
}
