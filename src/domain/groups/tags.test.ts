import { expect, test } from 'vitest'
import { parseGroupTags } from './tags'

test.each([
  ['GPU, 算力，现货,', ['GPU', '算力', '现货']],
  ['[{"tag_name":"A100"},{"name":" H800 "}]', ['A100', 'H800']],
  [
    [{ tag_id: 1, tag_name: '现货' }, ' 长三角 ', {}, ''],
    ['现货', '长三角'],
  ],
  ['null', []],
  ['800', ['800']],
  [undefined, []],
])('reads %j as %j', (tags, texts) => {
  expect(parseGroupTags(tags)).toEqual(texts)
})
