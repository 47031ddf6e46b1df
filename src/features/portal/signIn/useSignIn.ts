import { computed, reactive, ref, shallowRef } from 'vue'
import { checkOpenGPSServiceByAndroid } from '@/common/util'
import { RequestFailed } from '@/http/failure'
import { copyText } from '@/platform/clipboard'
import { deviceId } from '@/platform/device'
import { confirm, showLoading, toast } from '@/platform/dialogs'
import { getLocation } from '@/platform/location'
import { useQuery } from '@/platform/navigation'
import { isAndroid } from '@/platform/phone'
import { storage, storedText, StorageFullError } from '@/platform/storage'
import { useUser } from '@/store/user'
import { SignInDeclined, SignInRefused } from './attempt'
import { isCaptchaRight, newCaptcha, type Captcha } from './captcha'
import { registerPhone } from './platformSteps'
import { learnPushId } from './pushId'
import { signIn } from './signIn'

/** What the login page shows and does. The password lives here only while the page is open. */
export function useSignIn() {
  const form = reactive({ account: storedText('userNumber'), password: '', verifyCode: '' })
  const captcha = shallowRef<Captcha>()
  const busy = ref(false)
  const expired = useQuery().expired !== undefined
  const uuid = '' // no server gives phones a code yet, but the requests have a place for it

  async function changeVerify() {
    try {
      captcha.value = await newCaptcha()
    } catch {
      // The picture that is there stays; a tap on it tries again.
    }
  }

  async function verifyLogin() {
    if (busy.value) return
    busy.value = true
    void learnPushId(true) // before anything else: a moment later Safari no longer asks
    try {
      await logIn()
    } catch (error) {
      tell(error)
    } finally {
      busy.value = false
    }
  }

  async function logIn() {
    if (!captcha.value) {
      captcha.value = await newCaptcha()
      throw new SignInRefused('请输入验证码')
    }
    if (!(await isCaptchaRight(captcha.value.id, form.verifyCode))) {
      form.verifyCode = ''
      void changeVerify()
      throw new SignInRefused('验证码不正确！')
    }
    if (await checkOpenGPSServiceByAndroid()) return
    let loading = showLoading('登录中...')
    try {
      await signIn({ ...form, uuid }, async (question) => {
        loading.close()
        const agreed = await confirm({ title: '提示', content: question })
        if (agreed) loading = showLoading('登录中...')
        return agreed
      })
    } finally {
      loading.close()
    }
  }

  async function getUuid() {
    if (!form.account) return toast('请输入账号')
    try {
      void copyText(`${form.account}\t${deviceId()}`)
      await registerPhone(form.account)
      toast('获取成功')
    } catch (error) {
      tell(error)
    }
  }

  const remember = computed({
    get: () => rememberChoice.value,
    set(checked) {
      rememberChoice.value = checked
      storage.set('usernoChecked', checked)
      useUser().rememberUserno(checked)
      if (!checked) form.account = ''
    },
  })
  const rememberChoice = ref(storage.get('usernoChecked') !== false)

  // Only a try tells whether the phone's position is switched on. Begun now, it is over when the login checks that.
  if (isAndroid()) getLocation().catch(() => {})

  void changeVerify()
  return { expired, form, captcha, busy, uuid, remember, changeVerify, verifyLogin, getUuid }
}

function tell(error: unknown): void {
  if (error instanceof SignInDeclined) return
  const known = [SignInRefused, RequestFailed, StorageFullError].some(
    (kind) => error instanceof kind,
  )
  if (!known) console.error(error)
  toast(known ? (error as Error).message : '登录失败，请稍后重试')
}
