import { expect, test } from 'vitest'
import { isFinal } from './problem'

test.each([
  ['商品不存在或已下架', true],
  ['只有店主可以管理这家店铺', true],
  ['您不在该群聊中', true],
  ['服务器开小差了', false],
  ['服务器没有响应，请稍后再试', false],
  ['会员信息读取失败，请稍后重试', false],
])('a retry after the refusal "%s" would fail, too: %s', (text, final) => {
  expect(isFinal({ kind: 'refused', text })).toBe(final)
  expect(isFinal({ kind: 'error', text })).toBe(false) // not a refusal
})
