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

beforeEach(() => { setActivePinia(createPinia()) })

const edit = (props: TagEditorProps = {}) => effectScope().run(() => useTagEditor(props))!
const answer = (data: unknown) => ({ status: 200, data: data as never })

test('a contact\'s tags go out as ids and new names, and come back with the contact', async () => {
  vi.mocked(getContactTagList).mockResolvedValue(answer([{ category_id: 1, category_name: '常用', first_tags: [{ tag_id: 9, tag_name: '现货' }] }]))
  vi.mocked(getContactDetail).mockResolvedValue(answer({ contact_uid: 8, tags: [{ tag_id: 5, tag_name: '老客户' }] }))
  vi.mocked(saveContactTags).mockResolvedValue(answer({ contact_uid: 8, tags: [] }))
  const editor = edit({ mode: 'contact', contactUid: 8 })
  await editor.start([])
  editor.tap(editor.offer.categories[0]!.tags[0]!)
  editor.text = 'G P U'
  editor.addTyped()
  const done = vi.fn()
  await editor.save(done)
  expect(saveContactTags).toHaveBeenCalledWith({ contact_uid: 8, tag_ids: [5, 9], custom_tags: [{ tag_name: 'GPU', color: '#ff6b3a' }] })
  expect(done).toHaveBeenCalledWith(expect.objectContaining({ tags: [], contact: { contact_uid: 8, tags: [] } }))
})

test('tags that could not be read are not written over, but those that the screen knew stay', async () => {
  vi.mocked(getProfileTagEdit).mockRejectedValue('请求失败')
  vi.mocked(saveProfileTags).mockResolvedValue(answer([])) // the response has no tags
  const editor = edit()
  await editor.start([])
  expect(feedback.toast?.title).toBe('标签数据获取失败')
  expect(await editor.save(() => {})).toBe(false)
  expect(saveProfileTags).not.toHaveBeenCalled()

  await editor.start([{ tag_name: '内存' }, { tag_name: '杭州' }])
  const done = vi.fn()
  expect(await editor.save(done)).toBe(true)
  expect(done).toHaveBeenCalledWith(expect.objectContaining({ tags: [expect.objectContaining({ tag_name: '内存' }), expect.objectContaining({ tag_name: '杭州' })] }))
  expect(saveProfileTags).toHaveBeenCalledWith({ tags: [{ name: '内存', color: '#ff6b3a' }, { name: '杭州', color: '#ff6b3a' }] })
})
