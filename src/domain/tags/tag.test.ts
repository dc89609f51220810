import { expect, test } from 'vitest'
import { readProfileOffer } from './offer'
import { readTags } from './tag'

test('the id makes a tag the same one, and without an id the name', () => {
  const tags = readTags([{ tag_id: 5, tag_name: '现货' }, { tag_id: '5', tag_name: '现货供应' }, { tag_name: '光 模块' }, { tag_name: '光模块', color: '#00f' }, { tag_name: ' ' }])
  expect(tags.map(({ tag_id, tag_name, color }) => [tag_id, tag_name, color])).toEqual([[5, '现货', '#ff6b3a'], [0, '光模块', '#ff6b3a']])
})

const nothing = { colors: [], selected_tags: [], categories: [] }

test('the server limits the selection, and says nothing about it when it doesn\'t', () => {
  const selected_tags = ['1', '2', '3', '4', '5', '6', '7'].map(tag_name => ({ tag_name }))
  expect(readProfileOffer({ ...nothing, max_selected: 5, max_custom: 0, selected_tags })).toMatchObject({ maxCount: 5, maxCustom: 0, selected: { length: 5 } })
  expect(readProfileOffer({ ...nothing, max_selected: 0, preset_tags: [{ tag_name: '内存' }] })).toMatchObject({
    maxCount: 8,
    maxCustom: 3,
    categories: [{ name: '预设标签', isCustom: false, tags: [{ tag_name: '内存' }] }],
  })
})

test('a category is known by its scene or its name, and may have none', () => {
  const named = (category_name: string, scene?: number) => ({ category_name, scene, first_tags: [] })
  const { categories } = readProfileOffer({ ...nothing, categories: [named('品类'), named(''), named('我的自定义', 3), named('其他', 1)] })
  expect(categories.map(({ name, isCustom }) => [name, isCustom])).toEqual([['品类', false], ['预设标签2', false], ['我的自定义', true], ['其他', true]])
})
