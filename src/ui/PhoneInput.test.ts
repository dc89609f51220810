// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { createApp, h, ref } from 'vue'
import PhoneInput from './PhoneInput.vue'

// The caret stays behind the same digit, whatever spaces come or go: in the third row it follows
// eight digits, at 9 in `138 05712` and at 10 in `138 0571 2`.
test.each([
  ['138', 3, '138', 3, '138'],
  ['1380', 4, '138 0', 5, '1380'],
  ['138 05712086', 9, '138 0571 2086', 10, '13805712086'],
  ['1380571 2086', 3, '138 0571 2086', 3, '13805712086'],
  ['86 1234 5678', 0, '861 2345 678', 0, '8612345678'], // 186 1234 5678 without its first digit: here, 86 isn't the country code
  ['+86 138-0571-2086', 17, '138 0571 2086', 13, '13805712086'],
  ['138 0571 20869', 14, '138 0571 2086', 13, '13805712086'],
])('formats %s with the caret at %i as %s', (typed, caret, shown, shownCaret, digits) => {
  const phone = ref('')
  const root = document.createElement('div')
  // Feeds each update back as the prop, as `v-model` would.
  createApp(() => h(PhoneInput, { modelValue: phone.value, 'onUpdate:modelValue': (value) => { phone.value = value } })).mount(root)
  const field = root.querySelector('input')!
  field.value = typed
  field.setSelectionRange(caret, caret)
  field.dispatchEvent(new Event('input'))
  // Nothing is awaited, so text and caret must be right as soon as the event handler returns.
  expect({ shown: field.value, caret: field.selectionStart, digits: phone.value }).toEqual({ shown, caret: shownCaret, digits })
})
