// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import EvidenceCard from './EvidenceCard.vue'

it('leaves the word alone that a keyboard is still making up, but not for the next customer', async () => {
  const card = mount(EvidenceCard, {
    props: {
      customer: 1,
      photos: [],
      photosLocked: false,
      memo: '',
      locked: false,
      camera: true,
      hint: '',
    },
  })
  const field = card.find('textarea')
  field.element.value = 'locked'
  await field.trigger('input', { isComposing: true })
  await card.setProps({ photoProblem: '请拍照' })
  expect(field.element.value).toBe('locked')
  expect(card.emitted('write')).toBeUndefined()

  await card.setProps({ customer: 2 })
  expect(field.element.value).toBe('')
})
