// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { createApp, nextTick } from 'vue'
import { modals, showModal, toast } from '@/platform/feedback'
import { navigation, registerRoutes } from '@/platform/pages'
import FeedbackLayer from './FeedbackLayer.vue'

registerRoutes({ '/pages/a/index': { file: '' }, '/pages/b/index': { file: '' } }, async () => ({}))

test('a question whose page is left at once never appears, and the next one does', async () => {
  const root = document.createElement('div')
  createApp(FeedbackLayer).mount(root)
  await navigation.relaunch('/pages/a/index')
  const answer = showModal({ content: '要离开吗？', confirmText: '离开' })
  // Not awaited, so the page is left in the same turn in which the question was asked, before the
  // layer can draw it. The question still has to be answered, as not confirmed, or its caller
  // would wait forever.
  void navigation.relaunch('/pages/b/index')
  expect(await answer).toMatchObject({ confirm: false })
  await nextTick()
  expect(root.textContent).not.toContain('要离开吗？')

  void showModal({ content: '还在吗？', confirmText: '在' })
  await vi.waitFor(() => expect(root.textContent).toContain('还在吗？'))
  // `modals` is shared by the whole module, so an open question would still be there in the next
  // test, which expects an empty list.
  modals[0]!.answer({ confirm: false, text: '' })
})

test('a reason that is too long for a toast stays in one dialog until the user closes it', async () => {
  const root = document.createElement('div')
  createApp(FeedbackLayer).mount(root)
  const reason = '您的账号因多次发布虚假报价被限制交易，限制期间不能下单和报价，请在七日内联系平台客服提交说明材料'
  toast(reason)
  // If this call queued a second dialog, the single click below would leave one entry in `modals`.
  toast(reason) // another request has failed, too
  await vi.waitFor(() => expect(root.querySelector('[role=dialog]')?.textContent).toBe(`${reason}知道了`))
  root.querySelector<HTMLElement>('[role=dialog] .yes')!.click()
  await vi.waitFor(() => expect(modals).toEqual([]))
})
