import { expect, test } from 'vitest'
import type { FaqRecord } from '@/api/faq'
import { readCategories, readQuestions } from './questions'

const record = (question: string, more: Partial<FaqRecord> = {}): FaqRecord => ({
  id: 1,
  category_name: '',
  question,
  answer: '',
  ...more,
})
/** Each category as its key, its name and its questions. */
const summarize = (...args: Parameters<typeof readQuestions>) =>
  readQuestions(...args).map(({ key, name, items }) => [key, name, items.map(({ question }) => question)])

test('names a category without a name or an id after its position', () => {
  expect(readCategories([{ id: 3, key: 'invoice', name: '发票' }, { name: ' ' }])).toEqual([
    { id: '3', key: 'invoice', name: '发票' },
    { id: '2', key: '2', name: '分类2' },
  ])
})

test('groups questions by the id, key or name of their category, and skips empty ones; one without a category belongs to the chosen one, or stands alone', () => {
  const tabs = readCategories([
    { id: 7, key: 'gpu', name: '显卡' },
    { id: 8, name: '发票' },
    { id: 9, name: '物流' },
  ])
  const list = [
    record('甲', { category_id: 7 }),
    record('乙', { category_id: 'gpu' }),
    record('丙', { category_name: '发票' }),
    record('', { answer: '没有问题' }),
  ]
  expect(summarize(list, tabs)).toEqual([
    ['gpu', '显卡', ['甲', '乙']],
    ['8', '发票', ['丙']],
  ])
  expect(summarize([record('甲')], tabs, tabs[2])).toEqual([['9', '物流', ['甲']]])
  expect(summarize([record('甲'), record('乙')], [])).toEqual([
    ['other-1', '其他问题', ['甲']],
    ['other-2', '其他问题', ['乙']],
  ])
})

test('adds categories that only the questions name, and ids for questions that have none', () => {
  const list = [
    record('甲', { category_id: 5, category_name: '回收', id: undefined }),
    record('乙', { category_id: 5 }),
    record('丙', { category_name: '回收' }),
    record('丁', { id: undefined }),
  ]
  const groups = readQuestions(list, readCategories([{ id: 7, name: '显卡' }]))
  expect(groups).toMatchObject([
    { id: '5', key: '5', name: '回收', items: [{ id: '甲' }, { question: '乙' }, { question: '丙' }] },
    { id: 'other-4', name: '其他问题', items: [{ id: '丁' }] },
  ])
})
