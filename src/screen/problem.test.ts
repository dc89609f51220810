import { expect, test } from 'vitest'
import { getReason, isFinal } from './problem'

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

test.each([
  ['a reason for users', { status: 400, message: '库存不足' }, '库存不足'],
  ['a text for developers', { status: 500, message: 'SQLSTATE[42S22]: Column not found' }, '加载失败'],
  ['a page of a gateway', { unanswered: true, message: '请求失败' }, '加载失败'],
  ['a reply to another login', { staleAuthSession: true, message: 'Unauthenticated.' }, ''],
])('tells the user about %s', (_, error, text) => {
  expect(getReason(error, '加载失败')).toBe(text)
})
