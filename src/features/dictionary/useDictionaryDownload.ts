import type { StepReport } from '@/common/stepReport'
import { readonly, ref } from 'vue'
import { downloadDictionaries, type DictionaryDownload } from './dictionaryDownload'

// A download goes on when its page is left, and the page shows it again.
const running = ref(false)
const reports = ref<StepReport[]>([])

export function useDictionaryDownload(download: DictionaryDownload) {
  const begin = () => {
    reports.value = download.flat().map(({ name }) => ({ name, state: 'waiting', words: '' }))
  }
  if (!running.value) begin()

  async function start() {
    if (running.value) return
    running.value = true
    begin()
    await downloadDictionaries(download, (report) => {
      const index = reports.value.findIndex(({ name }) => name === report.name)
      reports.value[index] = report
    })
    running.value = false
  }

  return { reports: readonly(reports), running: readonly(running), start }
}
