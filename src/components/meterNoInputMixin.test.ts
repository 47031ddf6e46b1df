import { expect, it } from 'vitest'
import { ref } from 'vue'
import { meterNoInputMixin } from './meterNoInputMixin'

it('keeps letters, digits and points, whatever the field itself writes', async () => {
  const meterNo = ref('')
  const cleaned = meterNoInputMixin(meterNo).input('AB-12_3 4.5号')
  meterNo.value = 'AB-12_3 4.5号'
  await cleaned
  expect(meterNo.value).toBe('AB1234.5')
})
