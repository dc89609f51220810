// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import CheckMark from './CheckMark.vue'

test.each([true, false])('shows only changes that the parent accepts: %s', async accepts => {
  const checked = ref(false)
  const root = document.createElement('div')
  createApp(() =>
    h(CheckMark, {
      modelValue: checked.value,
      'onUpdate:modelValue': value => {
        if (accepts) checked.value = value
      },
    }),
  ).mount(root)
  const box = root.querySelector('input')!
  box.checked = true
  box.dispatchEvent(new Event('change'))
  await nextTick()
  await nextTick()
  expect(box.checked).toBe(accepts)
})
