/*
 * Runs the tag editor with both API modules mocked, while the real code for reading tags and
 * building requests runs in between. The tests open the editor with `startEditing`, may change the
 * selection, and then check what `save` sends. Saving fetches the current tags again and merges
 * them first, so the mocked replies have to cover that second fetch, too.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { getContactDetail, getContactTagList, saveContactTags } from '@/api/contacts'
import { getProfileTagEdit, saveProfileTags } from '@/api/profile'
import { feedback } from '@/platform/feedback'
import { useTagEditor } from './useTagEditor'
import type { TagEditorProps } from './useTagEditor'

vi.mock('@/api/contacts')
vi.mock('@/api/profile')

// Stores start without state from the previous test.
beforeEach(() => {
  setActivePinia(createPinia())
})

const DEFAULT_COLOR = '#ff6b3a'

/**
 * The editor is created outside a component, so a scope owns its reactive effects. `run` returns
 * undefined only for a stopped scope, hence the `!`.
 */
const createEditor = (props: TagEditorProps = {}) => effectScope().run(() => useTagEditor(props))!
/**
 * `never` fits the reply type of any mocked request.
 */
const replyWith = (data: unknown) => ({ status: 200, data: data as never })

test("saves a contact's tags as ids and new names, and returns the contact", async () => {
  vi.mocked(getContactTagList).mockResolvedValue(
    replyWith([{ category_id: 1, category_name: '常用', first_tags: [{ tag_id: 9, tag_name: '现货' }] }]),
  )
  // Answers both the fetch on opening and the one on saving, so the merge changes nothing.
  vi.mocked(getContactDetail).mockResolvedValue(
    replyWith({ contact_uid: 8, tags: [{ tag_id: 5, tag_name: '老客户' }] }),
  )
  vi.mocked(saveContactTags).mockResolvedValue(replyWith({ contact_uid: 8, tags: [] }))
  const editor = createEditor({ mode: 'contact', contactUid: 8 })
  await editor.startEditing([])
  editor.toggleTag(editor.options.categories[0]!.tags[0]!)
  editor.text = 'G P U' // a tag's name has no spaces
  editor.addTypedTag()
  const onSaved = vi.fn()
  await editor.save(onSaved)
  // The loaded tag 5 comes before the added 9. The typed tag has id 0, so it is sent by name.
  expect(saveContactTags).toHaveBeenCalledWith({
    contact_uid: 8,
    tag_ids: [5, 9],
    custom_tags: [{ tag_name: 'GPU', color: DEFAULT_COLOR }],
  })
  // An empty list in the reply counts as the saved tags; only a missing one would be replaced by
  // the sent tags.
  expect(onSaved).toHaveBeenCalledWith(expect.objectContaining({ tags: [], contact: { contact_uid: 8, tags: [] } }))
})

test('saves nothing when the current tags failed to load, unless the page has passed them', async () => {
  // A rejected string has no `message`, so the toast shows the editor's own text.
  vi.mocked(getProfileTagEdit).mockRejectedValue('请求失败')
  vi.mocked(saveProfileTags).mockResolvedValue(replyWith([])) // without tags in the reply, the sent ones count as saved
  const editor = createEditor()
  await editor.startEditing([])
  expect(feedback.toast?.title).toBe('标签数据获取失败')
  expect(await editor.save(() => {})).toBe(false)
  expect(saveProfileTags).not.toHaveBeenCalled()

  // Loading fails again, but the passed tags count as current. The fetch before saving fails as
  // well, which leaves the selection unmerged.
  await editor.startEditing([{ tag_name: '内存' }, { tag_name: '杭州' }])
  const onSaved = vi.fn()
  expect(await editor.save(onSaved)).toBe(true)
  expect(onSaved).toHaveBeenCalledWith(
    expect.objectContaining({
      tags: [expect.objectContaining({ tag_name: '内存' }), expect.objectContaining({ tag_name: '杭州' })],
    }),
  )
  expect(saveProfileTags).toHaveBeenCalledWith({
    tags: [
      { name: '内存', color: DEFAULT_COLOR },
      { name: '杭州', color: DEFAULT_COLOR },
    ],
  })
})

test('keeps changes to other tags that were made on another device since the editor opened', async () => {
  const [old, gone, added] = [
    { tag_id: 5, tag_name: '老客户' },
    { tag_id: 6, tag_name: '内存' },
    { tag_id: 7, tag_name: '杭州' },
  ]
  vi.mocked(getContactTagList).mockResolvedValue(replyWith([]))
  // Answers only the opening; the reply for the merge is queued before `save`.
  vi.mocked(getContactDetail).mockResolvedValueOnce(replyWith({ contact_uid: 8, tags: [old, gone] }))
  vi.mocked(saveContactTags).mockResolvedValue(replyWith(null))
  const editor = createEditor({ mode: 'contact', contactUid: 8 })
  await editor.startEditing([])
  // Records the name of tag 5 as changed here, so the merge doesn't bring it back although the
  // server still has it.
  editor.deselectTag(editor.selected[0]!)
  editor.text = 'GPU'
  editor.addTypedTag()
  vi.mocked(getContactDetail).mockResolvedValueOnce(replyWith({ contact_uid: 8, tags: [old, added] }))
  await editor.save(() => {})
  // Tag 6 is missing from the second reply and untouched here, so it is dropped. Tag 7 is new
  // there and gets added. GPU isn't on the server, but stays because it was added here.
  expect(saveContactTags).toHaveBeenLastCalledWith({
    contact_uid: 8,
    tag_ids: [7],
    custom_tags: [{ tag_name: 'GPU', color: DEFAULT_COLOR }],
  })
})
