import { expect, test } from 'vitest'
import { flattenGroups } from './faq'
import type { FaqRow } from './faq'
import { splitTagNames } from './profile'

const createRow = (question: string, more: Partial<FaqRow> = {}): FaqRow => ({
  id: 1,
  category_name: '',
  question,
  answer: '',
  ...more,
})

test('replaces groups by their questions, but keeps a question that has further ones below it', () => {
  const list = [
    // A group: its `question` only repeats its name.
    createRow('维修', { id: 4, title: '维修', items: [createRow('甲'), createRow('乙')] }),
    createRow('', { category_id: 5, category_name: '发票', items: [createRow('丙')] }),
    createRow('丁', { items: [createRow('戊')] }), // 戊 stays in its `items`
  ]
  expect(
    flattenGroups(list).map(({ question, category_id, category_name }) => [question, category_id, category_name]),
  ).toEqual([
    ['甲', 4, '维修'],
    ['乙', 4, '维修'],
    ['丙', 5, '发票'],
    ['丁', undefined, ''],
  ])
})

test('splits only tags without an id', () => {
  expect(
    splitTagNames([{ tag_id: 1, tag_name: 'RTX 4090' }, { tag_name: '内存/显卡 杭州' }]).map(
      ({ tag_name }) => tag_name,
    ),
  ).toEqual(['RTX 4090', '内存', '显卡', '杭州'])
})
