// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp, nextTick, reactive } from 'vue'
import { actionSheets } from '@/platform/feedback'
import { goBack, navigation, pageKey, pages, registerRoutes, topPage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import type { StoredDraft } from '@/session/unsentInput'
import { useDraft } from './useDraft'

const [FORM, OTHER] = ['/pages/form/index', '/pages/other/index'] as const
registerRoutes({ [FORM]: { file: '' }, [OTHER]: { file: '' } }, async () => ({}))

const KEY = 'form_address'
interface Fields {
  name: string
  city: string
  code: string
}

const mountedForms = new Set<Form>()

/** A form on a page of its own. Its record on the server has the city 杭州. */
class Form {
  fields: Fields = reactive({ name: '', city: '', code: '' })
  draft!: ReturnType<typeof useDraft<Fields, string>>
  accepted: unknown[] = []
  /** What the latest record and the input have in conflict. */
  conflicts: string[] = []
  private page = topPage()!

  constructor(city = '杭州') {
    const form = createApp({
      setup: () => {
        this.draft = useDraft<Fields, string>(KEY, this.fields, {
          lazy: true,
          secret: ['code'],
          onAccepted: (result, newInput) => {
            this.accepted.push([result, newInput])
            this.draft.startDraft(newInput)
          },
          onDraftRemovedElsewhere: () => this.load(city),
        })
        return () => null
      },
    })
    form.provide(pageKey, this.page)
    form.mount(document.createElement('div'))
    this.close = () => {
      if (mountedForms.delete(this)) form.unmount()
    }
    mountedForms.add(this)
    this.load(city)
  }

  close: () => void

  load(city: string) {
    this.conflicts = this.draft.mergeRecord({ name: '', city, code: '' }).conflicts
  }

  async type(input: Partial<Fields>) {
    Object.assign(this.fields, input)
    await nextTick()
  }

  /** Sends the input, which the server accepts. `meanwhile` runs before the reply. */
  send(meanwhile?: () => unknown) {
    return this.draft.whileSending(async () => {
      await meanwhile?.()
      this.draft.finishSending('ok')
    })
  }

  /**
   * Presses Back. Returns whether the form asks what to do with the draft, and gives the answer: 0 saves it, 1 discards
   * it, none stays.
   */
  async back(answer?: 0 | 1) {
    goBack()
    const question = actionSheets[0]
    question?.answer(answer)
    await new Promise(resolve => {
      setTimeout(resolve)
    }) // the answer passes through several promises
    if (!pages.value.includes(this.page)) this.close()
    return question !== undefined
  }
}

async function openForm(city?: string) {
  await navigation.push(FORM)
  return new Form(city)
}

beforeEach(async () => {
  for (const form of mountedForms) form.close()
  setActivePinia(createPinia())
  localStorage.clear()
  await navigation.relaunch(OTHER)
})

const getStored = () => storage.getRecord<StoredDraft<Fields>>(KEY)!

type Action = (form: Form) => unknown

// What the user types, does next, and finds when opening the form again. Last, whether it then asks on Back.
test.each<[string, Partial<Fields>, Action | undefined, Partial<Fields>, boolean]>([
  ['has typed nothing', {}, form => form.back(), {}, false],
  ['has typed only blanks', { name: ' ' }, undefined, {}, false],
  ['has typed, and the app was closed', { name: '何' }, undefined, { name: '何' }, true],
  ['has typed, and undone it', { name: '何' }, form => form.type({ name: '' }), {}, false],
  ['has typed, and saved the draft', { name: '何' }, form => form.back(0), { name: '何' }, false],
  ['has typed, and discarded the draft', { name: '何' }, form => form.back(1), {}, false],
  ['has typed, and stayed after the question', { name: '何' }, form => form.back(), { name: '何' }, true],
  ['has typed a secret', { name: '何', code: '1234' }, undefined, { name: '何' }, true],
  ['has sent the input', { name: '何' }, form => form.send(), {}, false],
  ['got no reply', { name: '何' }, form => form.draft.whileSending(async () => {}), { name: '何' }, true],
  [
    'has typed more while sending',
    { name: '何' },
    form => form.send(() => form.type({ city: '上海' })),
    { city: '上海' },
    true,
  ],
  [
    'has typed more while sending, after opening the form again, and has left it',
    { name: '何' },
    form =>
      form.send(async () => {
        await form.back()
        const reopened = await openForm()
        await reopened.type({ city: '上海' })
        await reopened.back()
      }),
    { city: '上海' },
    true,
  ],
])('a user who %s', async (_, input, act, expected, asks) => {
  const form = await openForm()
  await form.type(input)
  await act?.(form)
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
  expect(reopened.fields).toEqual({ name: '何', city: '上海', code: '' })
  expect(reopened.conflicts).toEqual([])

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

test('a form continues the input of the same form on the page above, until it is discarded there', async () => {
  const form = await openForm()
  await form.type({ name: '何' })
  const id = form.draft.getDraftId()
  const above = await openForm()
  expect({ name: above.fields.name, id: above.draft.getDraftId() }).toEqual({ name: '何', id })
  // Drafts are told apart by their time.
  await vi.waitFor(() => expect(Date.now()).toBeGreaterThan(getStored().storedAt))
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
  await form.send(async () => {
    expect(await form.back()).toBe(false)
    reopened = await openForm()
    expect(reopened.fields).toEqual({ name: '何', city: '杭州', code: '1234' }) // the secret comes from memory
    expect({ busy: reopened.draft.isBeingSent(), id: reopened.draft.getDraftId() }).toEqual({ busy: true, id })
    await reopened.type({ city: '上海' })
  })
  expect(reopened.accepted).toEqual([['ok', { city: '上海' }]])
  expect(reopened.fields).toEqual({ name: '', city: '上海', code: '' })
  expect(reopened.draft.isBeingSent()).toBe(false)
  await nextTick()
  expect(getStored()).toMatchObject({ fields: { name: '', city: '上海' }, id: reopened.draft.getDraftId() })
  expect(reopened.draft.getDraftId()).not.toBe(id)
})

test('what was typed while sending stays, although the same form is open twice', async () => {
  const form = await openForm()
  await openForm()
  await form.type({ name: '何' })
  await form.send(() => form.type({ city: '上海' }))
  await nextTick()
  expect(getStored()).toMatchObject({ fields: { name: '', city: '上海' } })
})

test("others' changes are no new input for a form that was opened again while it is being sent", async () => {
  const form = await openForm()
  await form.type({ name: '何' })
  let reopened!: Form
  await form.send(async () => {
    await form.back()
    reopened = await openForm('上海')
  })
  expect(reopened.accepted).toEqual([['ok', undefined]])
  expect(getStored()).toBeUndefined()
})
