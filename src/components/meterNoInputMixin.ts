import { nextTick, type Ref } from 'vue'

/** For the field of a meter number: drops what such a number can't hold while it is typed. */
export const meterNoInputMixin = (meterNo: Ref<string>) => ({
  async input(typed: string) {
    // The field still hands its own text to the page in this turn.
    await nextTick()
    meterNo.value = typed.replace(/[^A-Za-z0-9.]/g, '')
  },
})
