import { expect, test } from 'vitest'
import { parseContent } from './parseContent'

test.each([
  ['先改两台。 #自建机房 试试', ['#自建机房']],
  ['#散热，#电费账单\n完', ['#散热', '#电费账单']],
  ['C# 和 # 都不是', []],
  ['# 一、电源', []],
])('finds the topics of %j: %j', (text, topics) => {
  const parts = parseContent(text)
  expect(parts.filter(({ isTopic }) => isTopic).map(part => part.text)).toEqual(topics)
  expect(parts.map(part => part.text).join('')).toBe(text)
})
