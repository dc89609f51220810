import { expect, test } from 'vitest'
import { readAnswer, readCategories, readQuestions } from './replies'

const envelope = (data: unknown) => ({ status: 200, message: 'ok', data })
const names = (...answer: Parameters<typeof readQuestions>) =>
  readQuestions(...answer).map(({ key, name, items }) => [key, name, items.map(({ question }) => question)])

const gpu = { category_id: 7, title: 'GPU Servers' }
const ask = (question: string, more = {}) => ({ id: 1, question, ...more })

test.each([
  ['an envelope', envelope({ categories: [gpu] })],
  ['an envelope within the envelope', envelope(envelope([gpu]))],
  ['deeper still', envelope({ data: { categories: [gpu] } })],
  ['a bare list', [gpu]],
])('categories come in %s', (_, reply) =>
  expect(readCategories(reply)).toEqual([{ id: '7', key: 'faq-category-7', name: 'GPU Servers' }]))

test('a category without a name or a usable id is known by its place', () => {
  expect(readCategories(envelope([{ id: 'GPU Servers' }, { id: '显卡', name: ' ' }, {}, { id: 3, key: 'invoice', name: '发票' }]))).toEqual([
    { id: 'GPU Servers', key: 'faq-category-gpu-servers', name: '分类1' },
    { id: '显卡', key: 'faq-category-2', name: '分类2' },
    { id: '3', key: 'faq-category-3', name: '分类3' },
    { id: '3', key: 'invoice', name: '发票' },
  ])
})

test('questions find their categories by id, key or name, and empty ones are left out', () => {
  const tabs = readCategories([{ id: 7, key: 'gpu', name: '显卡' }, { id: 8, name: '发票' }, { id: 9, name: '物流' }])
  const list = [ask('甲', { category_id: 7 }), ask('乙', { categoryId: 'gpu' }), { title: '丙', category: { title: '发票' } }, { answer: '没有问题' }]
  expect(names(envelope({ faqs: list }), tabs)).toEqual([['gpu', '显卡', ['甲', '乙']], ['faq-category-8', '发票', ['丙']]])
  expect(names([ask('甲')], tabs, tabs[2])).toEqual([['faq-category-9', '物流', ['甲']]])
  expect(names([ask('甲'), ask('乙')], [])).toEqual([['faq-category-other-1', '其他问题', ['甲']], ['faq-category-other-2', '其他问题', ['乙']]])
})

test('groups make way for their questions; a question with children stays one', () => {
  const list = [{ id: 4, name: '维修', children: [ask('甲'), { problem: '乙' }] }, ask('丙', { items: [ask('丁')], category_name: '维修' })]
  expect(names(envelope({ list }), [])).toEqual([['faq-category-4', '维修', ['甲', '乙', '丙']]])
})

test.each([
  [envelope({ answer: '在首页' }), '在首页'],
  [envelope(envelope({ content: '在首页' })), '在首页'],
  [envelope({ status: 1, answer: '在首页' }), '在首页'],
  [envelope({ faq: { answer: ' ', solution: '在首页' } }), '在首页'],
  [envelope(null), ''],
  [undefined, ''],
])('the answer in %o', (reply, answer) => expect(readAnswer(reply)).toBe(answer))
