import { reactive } from 'vue'
import { toast } from '@/platform/dialogs'
import { storage, storedText } from '@/platform/storage'

/** A business server typed in by hand, in place of the edition's. */
export function useServerOverride() {
  const server = reactive({ visity: false, ip: storedText('ip'), port: storedText('port') })

  /** False keeps the form open. Both fields emptied lead back to the edition's server. */
  function setIPport(): boolean {
    // Phone keyboards add a blank to a word that they suggest.
    const [ip, port] = [server.ip.trim(), server.port.trim()]
    const cleared = !ip && !port && (storedText('ip') || storedText('port'))
    if (!cleared && !(ip && port)) {
      toast('请完善ip及端口')
      return false
    }
    storage.set('ip', ip)
    storage.set('port', port)
    toast('设置成功')
    return true
  }

  return { server, setIPport }
}
