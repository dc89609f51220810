// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { createApp, nextTick } from 'vue'
import { showModal } from '@/platform/feedback'
import { navigation, registerRoutes } from '@/platform/pages'
import FeedbackLayer from './FeedbackLayer.vue'

registerRoutes({ '/pages/a/index': { file: '' }, '/pages/b/index': { file: '' } }, async () => ({}))

test('a question whose page is left at once never appears, and the next one does', async () => {
  const root = document.createElement('div')
  createApp(FeedbackLayer).mount(root)
  await navigation.relaunch('/pages/a/index')
  const answer = showModal({ content: '要离开吗？', confirmText: '离开' })
  void navigation.relaunch('/pages/b/index')
  expect(await answer).toMatchObject({ confirm: false })
  await nextTick()
  expect(root.textContent).not.toContain('要离开吗？')

  void showModal({ content: '还在吗？', confirmText: '在' })
  await vi.waitFor(() => expect(root.textContent).toContain('还在吗？'))
})
