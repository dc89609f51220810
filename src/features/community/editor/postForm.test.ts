import { expect, test } from 'vitest'
import { getGroupPostTopics } from './postForm'

const [repair, checks] = [{ id: '1', name: '显卡维修' }, { id: '2', name: '验货' }]

test('a topic that was deleted from the text of a group\'s post is removed, but not one that never stood there', () => {
  expect(getGroupPostTopics({ text: '先验后收 #验货 ', topics: [repair, checks] })).toEqual([checks])
  const saved = { text: '先验后收 #验货 ', topics: [repair, checks] }
  expect(getGroupPostTopics({ text: '先验后收', topics: [repair, checks] }, saved)).toEqual([repair])
})
