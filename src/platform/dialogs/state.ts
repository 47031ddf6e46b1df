import { reactive, shallowReactive, shallowRef } from 'vue'

type Answer = number | string | boolean | undefined

/** What stands above the pages; `DialogHost` shows it. */
export interface Question {
  id: number
  open: boolean
  title?: string
  content?: string
  confirmText?: string
  cancelText?: string
  /** The left button, which usually cancels, is the one that acts. */
  leftActs?: boolean
  /** An action sheet with these lines. */
  items?: string[]
  /** A line to fill in. */
  input?: { value: string; placeholder?: string; password?: boolean }
  /** A day to choose, as the wheels stand at first. */
  day?: { value: Date; time: boolean; from: Date; to: Date; clears?: boolean }
  /** The chosen line or day, or whether the question was confirmed; undefined when it was put away. */
  answer(value: Answer): void
}

export interface ShownToast {
  text: string
  icon: 'none' | 'success' | 'fail'
  duration: number
}

export const questions = shallowReactive<Question[]>([])
export const notice = shallowRef<ShownToast>()
export const loadings = shallowReactive<{ text: string; page?: number; aside: boolean }[]>([])

let lastId = 0

export function askUser(question: Omit<Question, 'id' | 'open' | 'answer'>) {
  return new Promise<Answer>((resolve) => {
    const asked: Question = reactive({
      ...question,
      id: ++lastId,
      open: true,
      answer(value) {
        asked.open = false
        resolve(value)
      },
    })
    questions.push(asked)
  })
}
