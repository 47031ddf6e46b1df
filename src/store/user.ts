import { createPinia, defineStore } from 'pinia'
import { loginEnded } from '@/http/loginState'
import { storage, storedText } from '@/platform/storage'
import { startTrack, type Track } from './positionTrack'

export interface LoginPayload {
  userno: string
  username?: string
  ltdno?: string
  deptno?: string
}

export interface TrackCommand {
  /** 1 starts, anything else stops. */
  sugInspecTionGps: number | string
  /** The inspection task that the track belongs to. */
  checkid: string
}

/** The one store of the app: `main.ts` installs it, and code outside pages shares it. */
export const pinia = createPinia()

const RUN_OUT = 'loginRunOut'

/** A server has ended the login, and the user may go on with what lies on the phone. Not so after his own logout. */
export const hasRunOut = (): boolean => storage.get(RUN_OUT) === true

/**
 * Whether the phone may send without being asked, such as a photo that was just taken. Once the login has run out it
 * waits for the upload: the server would refuse it, and the login page open in the middle of the user's work.
 */
export const sendsByItself = (): boolean => !hasRunOut()

/** Whether somebody has signed in on this phone and not signed out, though his login may have run out. */
export const isTaken = (): boolean => storage.get('hasLogin') === true || hasRunOut()

/** Whether the app was opened by an address that names its user: he works in the browser without ever signing in. */
export const isVisitor = (): boolean =>
  !isTaken() && storedText('userno') !== '' && storedText('ltdno') !== ''

/** Whether the phone is free: nobody has signed in, nor has an address named its user. */
export const isNobodys = (): boolean => !isTaken() && !isVisitor()

/**
 * Whether the phone still has the user who began a piece of work. He may have no login any more: that is `sender`'s
 * affair.
 */
export const isStillWith = (userno: string): boolean => storedText('userno') === userno

const useUserStore = defineStore('user', {
  state: () => ({
    /** Other programs use it; nothing here does. */
    forcedLogin: false,
    hasLogin: false,
    userName: '',
    userno: '',
    ltdno: '',
    sugInspecTionGps: 1 as number | string,
    timer: '' as Track | '',
  }),
  actions: {
    login({ userno, username, ltdno, deptno }: LoginPayload) {
      this.userName = username || '新用户'
      this.userno = userno
      storage.set('userno', userno)
      storage.set('histryUserno', userno)
      storage.set('username', username ?? '')
      storage.set('hasLogin', true)
      storage.set('ltdno', ltdno)
      storage.set('deptNo', deptno)
      storage.remove(RUN_OUT)
      this.ltdno = ltdno ?? ''
      this.hasLogin = true
    },

    /** Settings, dictionaries and all recorded work stay; so does a running position track. */
    logout() {
      this.userName = ''
      if (storage.get('usernoChecked') === false) {
        this.userno = ''
        storage.set('userno', '')
      }
      this.ltdno = ''
      this.hasLogin = false
      // The token first: on a full phone only what makes room is sure to succeed.
      for (const key of ['token', 'ltdno', 'username', 'notcieConfig']) storage.set(key, '')
      storage.set('hasLogin', false)
      storage.remove(RUN_OUT)
      loginEnded()
    },

    /** A server has ended the login. Name and company stay, for the user may go on with what lies on the phone. */
    runOut() {
      if (isVisitor()) return loginEnded()
      const wasTaken = isTaken()
      const kept = ['username', 'ltdno'].map((key) => [key, storage.get(key)] as const)
      this.logout()
      if (!wasTaken || !storedText('userno')) return
      for (const [key, value] of kept) storage.remember(key, value)
      storage.remember(RUN_OUT, true)
    },

    /** The login page keeps the choice itself, under `usernoChecked`. */
    rememberUserno(_value: boolean) {},

    setSuginspaceGps({ sugInspecTionGps, checkid }: TrackCommand) {
      this.sugInspecTionGps = sugInspecTionGps
      if (this.timer) this.timer.stop()
      this.timer = Number(sugInspecTionGps) === 1 ? startTrack(checkid) : ''
    },
  },
})

export const useUser = () => useUserStore(pinia)
