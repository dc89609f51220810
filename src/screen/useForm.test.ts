// @vitest-environment happy-dom
import { createPinia } from 'pinia'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { createApp, ref } from 'vue'
import { goBack, navigation, pageKey, pages, registerRoutes, topPage } from '@/platform/pages'
import { useForm } from './useForm'

const [FORM, OTHER] = ['/pages/form/index', '/pages/other/index'] as const
registerRoutes({ [FORM]: { file: '' }, [OTHER]: { file: '' } }, async () => ({}))

type Options = Parameters<typeof useForm<{ text: string }, unknown, string>>[1]

/** Opens a form on a page of its own. */
async function openForm(options: Omit<Options, 'fields'>) {
  await navigation.push(FORM)
  let form!: ReturnType<typeof useForm<{ text: string }, unknown, string>>
  const setup = () => {
    form = useForm('note', { fields: { text: '' }, ...options })
  }
  const app = createApp({ setup, render: () => null })
  app.use(createPinia()).provide(pageKey, topPage()!).mount(document.createElement('div'))
  onTestFinished(() => app.unmount())
  await vi.waitFor(() => expect(form.loadState.data).toBeDefined())
  return form
}

beforeEach(async () => {
  localStorage.clear()
  await navigation.relaunch(OTHER)
})

// The form, what the user types while it is being sent, and the text afterwards, unless the form has closed.
test.each([
  ['a page', 'nothing', undefined],
  ['a page', 'new', 'new'],
  ['a sheet', 'nothing', undefined],
  ['a sheet', 'new', 'new'],
  ['a page that stays open', 'nothing', 'set by afterSend'],
  ['a page that stays open', 'new', 'new'],
])('%s in which the user types %s while sending', async (kind, typed, expected) => {
  const newText = typed === 'nothing' ? '' : typed
  const open = kind === 'a sheet' ? ref(true) : undefined
  const afterSend = vi.fn(() => {
    form.fields.text = 'set by afterSend'
    if (kind === 'a page') goBack()
  })
  const form = await openForm({
    open,
    keepOpen: kind === 'a page that stays open',
    afterSend,
    async send() {
      if (newText) form.fields.text = newText
      return 'id'
    },
  })
  form.fields.text = 'sent'
  await form.save.run()

  const isOpen = open ? open.value : pages.value.length > 1
  expect(isOpen ? form.fields.text : undefined).toBe(expected)
  const replacesClosing = kind === 'a page'
  expect(afterSend.mock.calls).toEqual(replacesClosing && newText ? [] : [['id', newText !== '']])
})
