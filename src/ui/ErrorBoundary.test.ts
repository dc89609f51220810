// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { createApp, h, nextTick, ref } from 'vue'
import ErrorBoundary from './ErrorBoundary.vue'

test('shows the slot `failed` after a render error, but not after one in an event handler, and can retry', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const user = ref<{ name: string } | null>({ name: '林晚舟' })
  const failOnTap = () => {
    throw new Error('a tap')
  }
  const root = document.createElement('div')
  // `below` is rendered outside the boundary, so each text check also shows that a failure leaves
  // its siblings in place.
  createApp(() => [
    h(ErrorBoundary, null, {
      default: () => h('p', { onClick: failOnTap }, user.value!.name),
      failed: ({ retry }: { retry: () => void }) => h('button', { onClick: retry }, '加载失败'),
    }),
    h('i', 'below'),
  ]).mount(root)
  expect(root.textContent).toBe('林晚舟below')

  // The boundary lets the error out of `click()` and keeps its content, since a failed tap doesn't
  // damage what is rendered.
  expect(() => {
    root.querySelector('p')!.click()
  }).toThrow('a tap')
  await nextTick()
  expect(root.textContent).toBe('林晚舟below')

  user.value = null
  await nextTick()
  await nextTick()
  expect(root.textContent).toBe('加载失败below')

  // The data is repaired before the retry, because retrying renders the default slot again and
  // `null` would throw once more.
  user.value = { name: '顾南' }
  root.querySelector('button')!.click()
  await nextTick()
  expect(root.textContent).toBe('顾南below')
})
