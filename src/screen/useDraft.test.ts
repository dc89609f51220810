// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp, nextTick, reactive } from 'vue'
import { actionSheets } from '@/platform/feedback'
import { goBack, navigation, pageKey, pages, registerRoutes, topPage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { useDraft } from './useDraft'

const [FORM, OTHER] = ['/pages/form/index', '/pages/other/index'] as const
registerRoutes({ [FORM]: { file: '' }, [OTHER]: { file: '' } }, async () => ({}))

const KEY = 'form_address'
interface Fields { name: string, city: string, code: string }

/** A form on a page of its own. Its record on the server has the city 杭州. */
class Form {
  fields: Fields = reactive({ name: '', city: '', code: '' })
  draft!: ReturnType<typeof useDraft<Fields, string>>
  sent: unknown[] = []
  /** What the latest record and the input have in conflict. */
  conflicts: string[] = []
  private page = topPage()!

  constructor(city = '杭州') {
    const form = createApp({
      setup: () => {
        this.draft = useDraft<Fields, string>(KEY, '', this.fields, {
          lazy: true,
          secret: ['code'],
          onSent: (result, newInput) => {
            this.sent.push([result, newInput])
            this.draft.startDraft(newInput)
          },
          onDraftRemovedElsewhere: () => this.load(city),
        })
        return () => null
      },
    })
    form.provide(pageKey, this.page)
    form.mount(document.createElement('div'))
    this.close = () => form.unmount()
    this.load(city)
  }

  close: () => void

  load(city: string) { this.conflicts = this.draft.applyRecord({ name: '', city, code: '' }).conflicts }

  async type(input: Partial<Fields>) {
    Object.assign(this.fields, input)
    await nextTick()
  }

  /** Presses Back. Returns whether the form asks what to do with the draft, and gives the answer: 0 saves it, 1 discards it, none stays. */
  async back(answer?: 0 | 1) {
    goBack()
    const question = actionSheets[0]
    question?.answer(answer)
    await new Promise((resolve) => { setTimeout(resolve) }) // the answer passes through several promises
    if (!pages.value.includes(this.page)) this.close()
    return question !== undefined
  }
}

async function openForm(city?: string) {
  await navigation.push(FORM)
  return new Form(city)
}

beforeEach(async () => {
  setActivePinia(createPinia())
  localStorage.clear()
  await navigation.relaunch(OTHER)
})

const getStored = () => storage.getRecord<{ fields: Partial<Fields>, mark: string }>(KEY)

/** What the user does with a form, and then finds when opening it again, which asks on Back or not. */
test.each<[string, (form: Form) => unknown, Partial<Fields>, boolean]>([
  ['has typed nothing', form => form.back(), {}, false],
  ['has typed only blanks', form => form.type({ name: ' ' }), {}, false],
  ['has typed, and the app was closed', form => form.type({ name: '何' }), { name: '何' }, true],
  ['has typed, and undone it', async (form) => { await form.type({ name: '何' }); await form.type({ name: '' }) }, {}, false],
  ['has typed, and saved the draft', async (form) => { await form.type({ name: '何' }); await form.back(0) }, { name: '何' }, false],
  ['has typed, and discarded the draft', async (form) => { await form.type({ name: '何' }); await form.back(1) }, {}, false],
  ['has typed, and stayed after the question', async (form) => { await form.type({ name: '何' }); await form.back() }, { name: '何' }, true],
  ['has typed a secret', form => form.type({ name: '何', code: '1234' }), { name: '何' }, true],
  ['has sent the input', async (form) => { await form.type({ name: '何' }); await form.draft.whileSending(async () => form.draft.finishSending('ok')) }, {}, false],
  ['has sent the input, and its reply was lost', async (form) => { await form.type({ name: '何' }); await form.draft.whileSending(async () => {}) }, { name: '何' }, true],
  ['has typed more while sending', async (form) => {
    await form.type({ name: '何' })
    await form.draft.whileSending(async () => { await form.type({ city: '上海' }); form.draft.finishSending('ok') })
  }, { city: '上海' }, true],
])('a user who %s', async (_, use, expected, asks) => {
  const form = await openForm()
  await use(form)
  form.close()
  await navigation.relaunch(OTHER)
  const reopened = await openForm()
  expect(reopened.fields).toEqual({ name: '', city: '杭州', code: '', ...expected })
  expect(await reopened.back()).toBe(asks)
})

test('a saved draft is only asked about again after another change, and gets old after 30 days', async () => {
  const form = await openForm()
  await form.type({ name: '何' })
  await form.back(0)
  const reopened = await openForm()
  await reopened.type({ name: '何以' })
  expect(await reopened.back(0)).toBe(true)
  expect((await openForm()).fields.name).toBe('何以')
  vi.setSystemTime(Date.now() + 31 * 86_400_000)
  expect((await openForm()).fields.name).toBe('')
  vi.useRealTimers()
})

test('a field that others have changed meanwhile keeps their value, unless the user has changed it, too', async () => {
  const form = await openForm()
  await form.type({ name: '何' })
  form.close()
  const reopened = await openForm('上海')
  expect({ ...reopened.fields, conflicts: reopened.conflicts }).toEqual({ name: '何', city: '上海', code: '', conflicts: [] })

  await reopened.type({ city: '苏州' })
  reopened.load('上海')
  expect(reopened.conflicts).toEqual([])
  reopened.load('北京')
  expect(reopened.conflicts).toEqual(['city'])
  reopened.load('北京')
  expect(reopened.conflicts).toEqual(['city']) // until the user has decided
  reopened.draft.markConflictsSeen({ city: '北京' })
  reopened.load('北京')
  expect({ city: reopened.fields.city, conflicts: reopened.conflicts }).toEqual({ city: '苏州', conflicts: [] })
  reopened.load('苏州') // the request without a reply had arrived
  reopened.load('南京') // then somebody else has changed it
  expect({ city: reopened.fields.city, conflicts: reopened.conflicts }).toEqual({ city: '南京', conflicts: [] })
})

test('a form below another one with the same draft continues its input, and starts anew after it was sent or discarded there', async () => {
  const form = await openForm()
  await form.type({ name: '何' })
  const id = form.draft.getDraftId()
  const above = await openForm()
  expect({ name: above.fields.name, id: above.draft.getDraftId() }).toEqual({ name: '何', id })
  await vi.waitFor(() => expect(Date.now()).toBeGreaterThan(storage.getRecord<{ at: number }>(KEY)!.at)) // drafts are told apart by their time
  await above.type({ name: '何以' })
  await above.back(0)
  await nextTick()
  expect(form.fields.name).toBe('何以')

  const another = await openForm()
  await another.type({ name: '何以川' })
  await another.back(1)
  await nextTick()
  expect(form.fields).toEqual({ name: '', city: '杭州', code: '' })
  expect(form.draft.getDraftId()).not.toBe(id)
})

test('while a draft is being sent, the form can be left and opened again: both are done with the reply', async () => {
  const form = await openForm()
  await form.type({ name: '何', code: '1234' })
  const id = form.draft.getDraftId()
  let reopened!: Form
  await form.draft.whileSending(async () => {
    expect(await form.back()).toBe(false)
    reopened = await openForm()
    expect(reopened.fields).toEqual({ name: '何', city: '杭州', code: '1234' }) // the secret comes from memory
    expect({ busy: reopened.draft.isBeingSent(), id: reopened.draft.getDraftId() }).toEqual({ busy: true, id })
    await reopened.type({ city: '上海' })
    form.draft.finishSending('ok')
  })
  expect(reopened.sent).toEqual([['ok', { city: '上海' }]])
  expect(reopened.fields).toEqual({ name: '', city: '上海', code: '' })
  expect(reopened.draft.isBeingSent()).toBe(false)
  await nextTick()
  expect(getStored()).toMatchObject({ fields: { name: '', city: '上海' }, mark: reopened.draft.getDraftId() })
  expect(reopened.draft.getDraftId()).not.toBe(id)
})
