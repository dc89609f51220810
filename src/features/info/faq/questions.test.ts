import { expect, test } from 'vitest'
import type { FaqRecord } from '@/api/faq'
import { readCategories, readQuestions } from './questions'

const ask = (question: string, more: Partial<FaqRecord> = {}): FaqRecord => ({ id: 1, category_name: '', question, answer: '', ...more })
const names = (...question: Parameters<typeof readQuestions>) =>
  readQuestions(...question).map(({ key, name, items }) => [key, name, items.map(({ question }) => question)])

test('a category without a name or an id is known by its place', () => {
  expect(readCategories([{ id: 3, key: 'invoice', name: '发票' }, { name: ' ' }])).toEqual([{ id: '3', key: 'invoice', name: '发票' }, { id: '2', key: '2', name: '分类2' }])
})

test('questions find their categories by id, key or name, and empty ones are left out', () => {
  const tabs = readCategories([{ id: 7, key: 'gpu', name: '显卡' }, { id: 8, name: '发票' }, { id: 9, name: '物流' }])
  const list = [ask('甲', { category_id: 7 }), ask('乙', { category_id: 'gpu' }), ask('丙', { category_name: '发票' }), ask('', { answer: '没有问题' })]
  expect(names(list, tabs)).toEqual([['gpu', '显卡', ['甲', '乙']], ['8', '发票', ['丙']]])
  expect(names([ask('甲')], tabs, tabs[2])).toEqual([['9', '物流', ['甲']]])
  expect(names([ask('甲'), ask('乙')], [])).toEqual([['other-1', '其他问题', ['甲']], ['other-2', '其他问题', ['乙']]])
})
