import { nextTick, type Ref } from 'vue'

/** Leaves only what a meter number can hold. */
export const cleanMeterNo = (typed: string) => typed.replace(/[^A-Za-z0-9.]/g, '')

/**
 * For the field of a meter number: drops what such a number can't hold while it is typed. Other programs use it;
 * nothing here does.
 */
export const meterNoInputMixin = (meterNo: Ref<string>) => ({
  async input(typed: string) {
    // The field still hands its own text to the page in this turn.
    await nextTick()
    meterNo.value = cleanMeterNo(typed)
  },
})
