import { expect, test } from 'vitest'
import type { Post } from '@/domain/community/post'
import { createEmptyForm, getPostContent } from './postForm'

const [repair, checks, cards] = [
  { id: '1', name: '显卡维修' },
  { id: '2', name: '验货' },
  { id: '3', name: '显卡' },
]
const group = { groupName: '上海显卡', groupId: 8 }
const form = { ...createEmptyForm(), text: '先验后收', pictures: ['a.png', 'b.png'], film: 'a.mp4' }

// The editor shows what this function returns.
test.each([
  [
    'a text keeps no picture from the time when a group was linked',
    { type: 'text' },
    { ...form, film: '' },
    { pictures: [], video: '', pictureText: '先验后收' },
  ],
  [
    'an invitation has no video',
    { type: 'video', group },
    form,
    { pictures: ['a.png', 'b.png'], video: '', pictureText: '' },
  ],
  ['a video has only a cover', {}, form, { pictures: ['a.png'], video: 'a.mp4', pictureText: '' }],
  [
    'a video needs no cover',
    { type: 'video' },
    { ...form, pictures: [] },
    { pictures: [], video: 'a.mp4', pictureText: '' },
  ],
  [
    'a saved video without a cover gets none',
    { saved: { isVideo: true, pictures: [] as string[], topics: [], text: '' } as unknown as Post },
    { ...form, pictures: [] },
    { pictures: [], video: 'a.mp4', pictureText: '' },
  ],
  [
    'a post without a picture gets one that shows its text',
    { type: 'photo' },
    { ...form, pictures: [], film: '' },
    { pictures: [], video: '', pictureText: '先验后收' },
  ],
  [
    'an invitation without a picture gets one that names the group',
    { group },
    { ...form, pictures: [] },
    { pictures: [], video: '', pictureText: '欢迎加入群聊"上海显卡"' },
  ],
])('%s', (_, options, fields, content) => {
  expect(getPostContent(fields, options)).toMatchObject(content)
})

test("a topic that was deleted from the text of a group's post is removed, but not one that never stood there", () => {
  const write = (text: string, topics = [repair, checks]) => ({ ...createEmptyForm(), text, topics })
  expect(getPostContent(write('先验后收 #验货 '), { group }).topics).toEqual([checks])
  expect(getPostContent(write('#显卡维修 ', [cards, repair]), { group }).topics).toEqual([repair])
  const saved = { text: '先验后收 #验货 ', topics: [repair, checks] } as unknown as Post
  expect(getPostContent(write('先验后收'), { group, saved })).toMatchObject({ topics: [repair] })
})
