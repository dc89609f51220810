import { expect, test } from 'vitest'
import { readGroup } from './group'
import { getErrorMessage } from '@/session/errors'
import { buildGroupJoinPageState, throwExplained } from './joinState'
import type { JoinFlags } from './joinState'

const fullGroup = { member_count: 500, max_members: '500', join_type: 1 }

test.each<[object, JoinFlags, object]>([
  [
    {},
    {},
    {
      groupName: '群聊',
      groupNumber: '--',
      memberCount: '--',
      joinBadgeText: '加群信息',
      buttonText: '暂无法加入',
      buttonDisabled: true,
    },
  ],
  [
    { member_count: 0, join_type: 2 },
    {},
    { memberCount: '0', joinTypeText: '申请审核', buttonText: '申请加入', buttonDisabled: false },
  ],
  [
    { join_type: 2, is_applying: 1 },
    {},
    { joinNoteText: expect.stringContaining('请耐心等待'), buttonText: '等待审核', buttonDisabled: true },
  ],
  // `join_type` 1: nobody has to approve.
  [{ join_type: 1, is_applying: 1 }, {}, { buttonText: '加入群聊', buttonDisabled: false }],
  [fullGroup, {}, { joinBadgeText: '群人数已满', buttonText: '群人数已满', buttonDisabled: true }],
  [{ ...fullGroup, max_members: 0 }, {}, { buttonText: '加入群聊', buttonDisabled: false }], // the maximum is unknown
  [
    { ...fullGroup, max_members: 0 },
    { isFull: true },
    { joinNoteText: '该群人数已满，暂时无法加入', buttonDisabled: true },
  ], // the server has said that the group is full
  [{ ...fullGroup, is_member: 1 }, {}, { isGroupFull: false, buttonText: '进入群聊', buttonDisabled: false }],
  [{ is_member: 1 }, { isSubmitting: true }, { buttonText: '提交中...', buttonDisabled: true }],
  [{ is_member: 1 }, { isDone: true }, { buttonText: '进入群聊', buttonDisabled: true }], // the page closes
  [{ join_type: 1 }, { isLoading: true }, { buttonText: '加载中...', buttonDisabled: true }],
  [
    { join_type: 1 },
    { isSinglePage: true },
    { joinNoteText: expect.stringContaining('前往小程序'), buttonDisabled: false },
  ],
  [
    fullGroup,
    { isSinglePage: true },
    { joinNoteText: '该群人数已满，暂时无法加入', buttonText: '前往小程序申请加入', buttonDisabled: false },
  ], // a preview inside WeChat Moments
])('%j with %j results in %j', (record, flags, state) => {
  expect(buildGroupJoinPageState(readGroup(record), flags)).toMatchObject(state)
})

test.each([
  ['群聊 满员', '该群人数已满，暂时无法加入'],
  [{ msg: '成员数量已达上限' }, '该群人数已满，暂时无法加入'],
  [{ message: '该群人数已达上限' }, '该群人数已满，暂时无法加入'],
  [{ message: '群已解散' }, '群已解散'],
  [{ message: '  ' }, '申请失败，请重试'],
])('the error %j is shown as %s', async (error, text) => {
  const failure = await Promise.reject(error)
    .catch(throwExplained)
    .catch((reason: unknown) => reason) // `throwExplained` always throws
  expect(getErrorMessage(failure, '申请失败，请重试')).toBe(text)
})
