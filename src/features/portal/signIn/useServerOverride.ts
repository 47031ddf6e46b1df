import { reactive } from 'vue'
import { toast } from '@/platform/dialogs'
import { storage, storedText } from '@/platform/storage'

/** A business server typed in by hand, in place of the edition's. */
export function useServerOverride() {
  const server = reactive({ visity: false, ip: storedText('ip'), port: storedText('port') })

  /** False keeps the form open. */
  function setIPport(): boolean {
    if (!server.ip || !server.port) {
      toast('请完善ip及端口')
      return false
    }
    storage.set('ip', server.ip)
    storage.set('port', server.port)
    toast('设置成功')
    return true
  }

  return { server, setIPport }
}
