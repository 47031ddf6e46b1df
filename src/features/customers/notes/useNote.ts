import { onBeforeUnmount, ref, shallowRef } from 'vue'
import type { CustomerName } from '@/common/customer'
import {
  deleteRecording,
  findRecording,
  saveRecording,
  type PhotoRecord,
  type RecordingType,
} from '@/common/photos'
import { selectSql } from '@/common/sqllite_utils/sqlutil'
import { text } from '@/common/stored'
import { byAccount, findCustomer } from '@/engines/forms/neededCustomer'
import { sendFile } from '@/engines/photos'
import { confirm, toast } from '@/platform/dialogs'
import { files } from '@/platform/files'
import { closeOnBackKey, navigation, useQuery, useQueryChange } from '@/platform/navigation'

/** A customer whose task is on the phone is known without a network. */
async function onPhone(clientId: string): Promise<CustomerName | undefined> {
  const sql = 'select clientId, clientName, address from tb_task where clientId = ? limit 1'
  return (await selectSql<CustomerName>(sql, 'smartphone', [clientId]))[0]
}

const find = async (account: string) => (await onPhone(account)) ?? findCustomer(account)

/** A customer's voice note or video: taken, kept, sent and shown again. */
export function useNote(type: RecordingType) {
  const { clientId } = useQuery()
  const changeQuery = useQueryChange()
  const customer = shallowRef<CustomerName>()
  /** What was taken and isn't saved yet. */
  const taken = shallowRef<Blob>()
  const saved = shallowRef<PhotoRecord>()
  /** For a player. */
  const address = shallowRef<string>()
  const sending = ref(false)

  function show(file?: Blob) {
    if (address.value) files.release(address.value)
    address.value = file && URL.createObjectURL(file)
  }

  async function open() {
    customer.value = clientId ? ((await onPhone(clientId)) ?? { clientId }) : await byAccount(find)
    if (!customer.value) return
    const account = text(customer.value.clientId)
    // After a reload nobody is asked again.
    if (!clientId) changeQuery({ clientId: account })
    saved.value = await findRecording(account, type)
    if (saved.value) show(await files.read(text(saved.value.ipath)))
  }
  void open()

  function take(file: Blob) {
    taken.value = file
    show(file)
  }

  /** Keeps it on the phone first. One that was kept already is sent again until the server has it. */
  async function save() {
    if (sending.value || !customer.value || !address.value) return
    sending.value = true
    try {
      if (taken.value) {
        saved.value = await saveRecording(taken.value, text(customer.value.clientId), type)
        taken.value = undefined
      }
      const note = saved.value!
      const problem = await sendFile(text(note.ipath))
      if (problem !== undefined) return toast(`已保存在手机上，尚未上传：${problem}`)
      saved.value = { ...note, isupload: '1' }
      toast('上传成功')
    } catch {
      toast('保存失败')
    } finally {
      sending.value = false
    }
  }

  async function remove() {
    if (sending.value) return
    const note = taken.value ? undefined : saved.value
    if (note) await deleteRecording(note)
    taken.value = undefined
    saved.value = undefined
    show()
    if (note) toast('删除成功')
  }

  /** Nobody loses by a tap on the arrow what he has just recorded. */
  async function leave() {
    if (taken.value && !(await confirm({ content: '尚未保存，确定离开？' }))) return
    taken.value = undefined
    await navigation.back()
  }
  closeOnBackKey({ isOpen: () => taken.value !== undefined, close: () => void leave() })
  onBeforeUnmount(() => show())

  return { customer, taken, saved, address, sending, take, save, remove, leave }
}
