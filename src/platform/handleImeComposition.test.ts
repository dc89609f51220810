// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { handleImeComposition } from './handleImeComposition'

handleImeComposition()

test.each([
  ['inputmode', 'email', 'he＠chuan。com ', 'he@chuan.com'],
  ['autocapitalize', 'characters', '９１３３ 0110 ＭＡ2K', '91330110MA2K'],
  ['type', 'search', 'ＲＴＸ　４０９０。', 'RTX 4090。'],
  ['type', 'text', 'Ａ　１。', 'Ａ　１。'],
])('a field with %s=%s changes %s to %s', (attribute, value, typed, expected) => {
  const field = document.createElement('input')
  field.setAttribute(attribute, value)
  document.body.append(field)
  field.value = typed
  field.dispatchEvent(new Event('input', { bubbles: true }))
  expect(field.value).toBe(expected)
})

test.each([
  ['１２。', '12.', '12'],
  ['１万', '1万', '10000'],
])('%s in a number field stays %s until the input is finished, and then becomes %s', (typed, whileTyping, finished) => {
  const field = document.createElement('input')
  field.inputMode = 'decimal'
  document.body.append(field)
  field.value = typed
  field.dispatchEvent(new Event('input', { bubbles: true }))
  expect(field.value).toBe(whileTyping)
  field.dispatchEvent(new Event('blur'))
  expect(field.value).toBe(finished)
})
