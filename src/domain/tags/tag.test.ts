/*
 * Checks how `readTags` cleans up server tags and how `readProfileTagOptions` turns a reply into
 * limits, a selection and categories. The tests of the latter spread `emptyReply` and override
 * just the fields they are about.
 */
import { expect, test } from 'vitest'
import { readTags } from './tag'
import { readProfileTagOptions } from './tagOptions'

test('removes tags with the same id, or with the same name if they have no id', () => {
  // The ids 5 and '5' both give the key `id_5`. Whitespace is removed before keys are compared, so
  // '光 模块' and '光模块' share a key, and a name of one space ends up empty and is dropped.
  const tags = readTags([
    { tag_id: 5, tag_name: '现货' },
    { tag_id: '5', tag_name: '现货供应' },
    { tag_name: '光 模块' },
    { tag_name: '光模块', color: '#00f' },
    { tag_name: ' ' },
  ])
  // #ff6b3a is the default colour: of two equal tags, the first one stays.
  expect(tags.map(({ tag_id, tag_name, color }) => [tag_id, tag_name, color])).toEqual([
    [5, '现货', '#ff6b3a'],
    [0, '光模块', '#ff6b3a'],
  ])
})

/**
 * Has no limits, so the defaults apply unless a test sets them.
 */
const emptyReply = { colors: [], selected_tags: [], categories: [] }

test("uses the server's limits for the selection, or the default ones", () => {
  // `max_custom` 0 allows no custom tags, while `max_selected` 0 stands for the default.
  const selected_tags = ['1', '2', '3', '4', '5', '6', '7'].map(tag_name => ({ tag_name }))
  // Seven tags are sent, and the selection is cut to the first five.
  expect(readProfileTagOptions({ ...emptyReply, max_selected: 5, max_custom: 0, selected_tags })).toMatchObject({
    maxCount: 5,
    maxCustom: 0,
    selected: { length: 5 },
  })
  expect(readProfileTagOptions({ ...emptyReply, max_selected: 0 })).toMatchObject({ maxCount: 8, maxCustom: 3 })
})

test('a list of tags without categories becomes one category', () => {
  // The empty `categories` makes the reader wrap `preset_tags` in a single category.
  const { categories } = readProfileTagOptions({ ...emptyReply, preset_tags: [{ tag_name: '内存' }] })
  expect(categories).toMatchObject([{ name: '预设标签', isCustom: false, tags: [{ tag_name: '内存' }] }])
})

test('recognizes the category of custom tags by its scene or name, and names those without a name', () => {
  const createCategory = (category_name: string, scene?: number) => ({ category_name, scene, first_tags: [] })
  // The nameless category has index 1, so its fallback name ends in 2. The third one is custom by
  // its name alone, as its scene is 3.
  const { categories } = readProfileTagOptions({
    ...emptyReply,
    categories: [
      createCategory('品类'),
      createCategory(''),
      createCategory('我的自定义', 3),
      createCategory('其他', 1),
    ],
  })
  // Scene 1 is that of custom tags.
  expect(categories.map(({ name, isCustom }) => [name, isCustom])).toEqual([
    ['品类', false],
    ['预设标签2', false],
    ['我的自定义', true],
    ['其他', true],
  ])
})
