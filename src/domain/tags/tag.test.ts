import { expect, test } from 'vitest'
import { readProfileOffer } from './offer'
import { readTagNames, readTags } from './tag'

test.each([
  ['GPU整机，内存、杭州；内存', ['GPU整机', '内存', '杭州']],
  ['A／B', ['A／B']],
  [[{ tag_name: '光 模块' }, { title: '光模块' }, { color: '#fff' }, null], ['光模块']],
  ['[{"tag_name":"A100"},"H800|H20"]', ['A100', 'H800', 'H20']],
  ['[broken', ['[broken']],
  ['null', []],
])('%j names %j', (tags, names) => {
  expect(readTagNames(tags)).toEqual(names)
})

test('the id makes a tag the same one, and without an id the name', () => {
  const tags = readTags([{ tag_id: 5, name: '现货' }, { id: '5', name: '现货供应' }, '现货', { tag_name: '现货', color: '#00f' }])
  expect(tags.map(({ tag_id, tag_name, color }) => [tag_id, tag_name, color])).toEqual([[5, '现货', '#ff6b3a'], [0, '现货', '#ff6b3a']])
})

test('the server limits the selection, and says nothing about it when it doesn\'t', () => {
  const selected_tags = ['1', '2', '3', '4', '5', '6', '7'].map(tag_name => ({ tag_name }))
  expect(readProfileOffer({ data: { max_selected: 5, max_custom: 0, selected_tags } })).toMatchObject({ maxCount: 5, maxCustom: 0, selected: { length: 5 } })
  expect(readProfileOffer({ data: { data: { max_selected: 0, preset_tags: ['内存'] } } })).toMatchObject({
    maxCount: 8,
    maxCustom: 3,
    categories: [{ name: '预设标签', isCustom: false, tags: [{ tag_name: '内存' }] }],
  })
  // Without any of the fields that make an offer this is none.
  expect(readProfileOffer({ data: { selected_tags } }).selected).toEqual([])
})

test('a category is known by its scene or its name, and may have none', () => {
  const { categories } = readProfileOffer({
    categories: [{ category_name: '品类' }, { category_name: '' }, { category_name: '我的自定义', scene: 3 }, { category_name: '其他', scene: '1' }],
  })
  expect(categories.map(({ name, isCustom }) => [name, isCustom])).toEqual([['品类', false], ['预设标签2', false], ['我的自定义', true], ['其他', true]])
})
