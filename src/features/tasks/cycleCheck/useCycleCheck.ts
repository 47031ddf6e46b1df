import { ref } from 'vue'
import { chooseFrom } from '@/common/chooseFrom'
import { problemText } from '@/common/problemText'
import { confirm, toast } from '@/platform/dialogs'
import { navigation } from '@/platform/navigation'
import { sendCheck } from '../upload/sendChecks'
import { checkChoices, findCheck, saveCheck, type CycleCheck } from './cycleCheck'

/** What belongs to every check. Who can't tell, at a broken dial for example, may leave it out. */
const expected = {
  meterNo: '表身号',
  thisTo: '现地指针',
  cliber: '口径',
  factory: '水表厂家',
  meterType: '水表类型',
} as const

type Choice = keyof ReturnType<typeof checkChoices>

/** The form of a periodic meter check. */
export function useCycleCheck({ clientId = '', copyId = '' }) {
  const check = ref<CycleCheck>()
  /** The phone has no task of this customer. */
  const missing = ref(false)
  const saving = ref(false)
  const choices = checkChoices()

  async function open() {
    check.value = await findCheck(clientId, copyId)
    missing.value = !check.value
  }
  void open()

  const nameOf = (choice: Choice) => {
    const value = check.value?.[choice]
    return choices[choice].find((option) => option.value === value)?.text ?? value
  }

  async function choose(choice: Choice) {
    const options = choices[choice]
    if (!options.length) return toast('请先下载数据字典')
    const chosen = await chooseFrom(options, ({ text }) => text, expected[choice])
    if (check.value && chosen) check.value[choice] = chosen.value
  }

  async function isComplete(entered: CycleCheck): Promise<boolean> {
    const columns = Object.keys(expected) as (keyof typeof expected)[]
    const left = columns.filter((column) => !entered[column].trim())
    if (!left.length) return true
    const names = left.map((column) => expected[column]).join('、')
    return confirm({ title: '提示', content: `${names}未填写，是否提交？` })
  }

  async function submit() {
    if (!check.value || saving.value) return
    saving.value = true
    // The page stays locked once it is on its way out.
    saving.value = await save(check.value)
    if (saving.value) await navigation.back()
  }

  async function save(entered: CycleCheck): Promise<boolean> {
    if (!(await isComplete(entered))) return false
    try {
      await saveCheck(entered)
    } catch (error) {
      toast(problemText(error))
      return false
    }
    toast('保存成功', { icon: 'success' })
    void send(entered)
    return true
  }

  return { check, missing, saving, nameOf, choose, submit }
}

/** The reader goes on meanwhile. What the server doesn't get now goes out with the readings. */
async function send({ copyId, clientId }: CycleCheck): Promise<void> {
  const { left, unanswered, message } = await sendCheck(copyId, clientId)
  if (left.length && !unanswered) toast(message)
}
