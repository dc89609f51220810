import { expect, test } from 'vitest'
import { getErrorMessage } from '@/session/errors'
import { readGroup } from './group'
import { buildGroupJoinPageState, throwExplained } from './joinState'
import type { JoinFlags } from './joinState'

const fullGroup = { member_count: 500, max_members: 500, join_type: 1 as const }

const FULL_GROUP_TEXT = '该群人数已满，暂时无法加入'

test('shows placeholders for an unknown group, which nobody can join', () => {
  expect(buildGroupJoinPageState()).toMatchObject({
    groupName: '群聊',
    groupNumber: '--',
    memberCount: '--',
    joinBadgeText: '加群信息',
    buttonText: '暂无法加入',
    buttonDisabled: true,
  })
  expect(buildGroupJoinPageState(readGroup({ member_count: 0 })).memberCount).toBe('0')
})

// `join_type` 1: anyone may join. 2: joining needs approval.
test.each<[string, string, 'enabled' | 'disabled', object, JoinFlags]>([
  ['a group that needs approval', '申请加入', 'enabled', { join_type: 2 }, {}],
  ['a pending request', '等待审核', 'disabled', { join_type: 2, is_applying: 1 }, {}],
  ['a pending request that needs no approval any more', '加入群聊', 'enabled', { join_type: 1, is_applying: 1 }, {}],
  ['a full group', '群人数已满', 'disabled', fullGroup, {}],
  ['a group that is full, as the server says', '群人数已满', 'disabled', { join_type: 1 }, { isFull: true }],
  ['a group with an unknown maximum', '加入群聊', 'enabled', { ...fullGroup, max_members: 0 }, {}],
  ['a member of a full group', '进入群聊', 'enabled', { ...fullGroup, is_member: 1 }, {}],
  ['a request that is being sent', '提交中...', 'disabled', { is_member: 1 }, { isSubmitting: true }],
  ['a page that is about to close', '进入群聊', 'disabled', { is_member: 1 }, { isDone: true }],
  ['a group that is loading', '加载中...', 'disabled', { join_type: 1 }, { isLoading: true }],
  ['a preview inside WeChat Moments', '前往小程序申请加入', 'enabled', fullGroup, { isSinglePage: true }],
])('for %s, the button says %s and is %s', (_, buttonText, availability, record, flags) => {
  const buttonDisabled = availability === 'disabled'
  expect(buildGroupJoinPageState(readGroup(record), flags)).toMatchObject({ buttonText, buttonDisabled })
})

test.each<[string, string, object, JoinFlags]>([
  ['a pending request', '请耐心等待', { join_type: 2, is_applying: 1 }, {}],
  ['a group that is full, as the server says', FULL_GROUP_TEXT, { join_type: 1 }, { isFull: true }],
  ['a preview inside WeChat Moments', '前往小程序', { join_type: 1 }, { isSinglePage: true }],
  ['a preview of a full group', FULL_GROUP_TEXT, fullGroup, { isSinglePage: true }],
])('for %s, the note says %s', (_, text, record, flags) => {
  expect(buildGroupJoinPageState(readGroup(record), flags).joinNoteText).toContain(text)
})

test('shows how to join a group, or that it is full to all but its members', () => {
  expect(buildGroupJoinPageState(readGroup({ join_type: 2 })).joinTypeText).toBe('申请审核')
  expect(buildGroupJoinPageState(readGroup(fullGroup))).toMatchObject({
    isGroupFull: true,
    joinBadgeText: '群人数已满',
  })
  expect(buildGroupJoinPageState(readGroup({ ...fullGroup, is_member: 1 })).isGroupFull).toBe(false)
})

test.each([
  ['群聊 满员', FULL_GROUP_TEXT],
  [{ msg: '成员数量已达上限' }, FULL_GROUP_TEXT],
  [{ message: '该群人数已达上限' }, FULL_GROUP_TEXT],
  [{ message: '群已解散' }, '群已解散'],
  [{ message: '  ' }, '申请失败，请重试'],
])('the error %j is shown as %s', async (error, text) => {
  const failure = await Promise.reject(error)
    .catch(throwExplained)
    .catch((reason: unknown) => reason) // `throwExplained` always throws
  expect(getErrorMessage(failure, '申请失败，请重试')).toBe(text)
})
