import { computed, shallowRef, watch } from 'vue'
import { text } from '@/common/stored'
import { useList, type ListRow } from '@/engines/lists'
import { refusalOf } from '@/engines/outbox'
import { toast } from '@/platform/dialogs'
import { navigation, useReturn } from '@/platform/navigation'
import { giveUpSurvey, sendSurveys, surveysToSend, uploadSteps } from './surveyUpload'

/** The page that sends surveys. It leaves once the server has all that was listed. */
export function useSurveyUpload() {
  const problems = shallowRef<ReadonlyMap<string, string>>(new Map())
  /** Customers whose surveys were opened to be put right: the reason of before would look like a new refusal. */
  let mended: string[] = []
  const state = useList(surveysToSend())
  const rows = computed(() => state.current.value.rows ?? [])

  /** Why a survey stayed behind: by the server's word, or because of its photos. */
  const problemOf = (task: ListRow<'tb_task_pc'>) =>
    refusalOf(task) || problems.value.get(text(task.clientId)) || ''

  const returned = useReturn()

  // One that was begun on an earlier visit changes what waits, too.
  watch(uploadSteps, (running) => running || void state.reload())

  async function send() {
    if (!uploadSteps.value) mended = []
    const results = await sendSurveys(rows.value)
    if (!results) return
    // A survey that waits for its photo shows what keeps the photo.
    const left = results.flatMap((result) => result.left).reverse()
    const known = left.filter(({ name }) => !mended.includes(name))
    problems.value = new Map(known.map(({ name, reason }) => [name, reason]))
    const failed = results.find(({ stop, left }) => stop || left.length)
    if (!failed) {
      toast('上传成功')
      await returned()
      return navigation.back()
    }
    toast(failed.message || failed.left.at(0)?.reason || '')
  }

  async function mend(task: ListRow<'tb_task_pc'>) {
    mended.push(text(task.clientId))
    problems.value = new Map([...problems.value].filter(([name]) => !mended.includes(name)))
    await state.open(task)
  }

  async function abandon(task: ListRow<'tb_task_pc'>) {
    if (await giveUpSurvey(task)) await state.reload()
  }

  return { state, rows, steps: uploadSteps, problemOf, send, mend, abandon }
}
