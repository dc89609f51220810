import { isGroupFullError } from '@/domain/refusals'
import { unknownGroup } from './group'
import type { Group } from './group'

/** State of the join page. */
export interface JoinFlags {
  isLoading?: boolean
  isSubmitting?: boolean
  /** The request to join has succeeded. */
  isDone?: boolean
  /** The server reported that the group is full. */
  isFull?: boolean
  /** The page is a preview inside WeChat Moments. */
  isSinglePage?: boolean
}

/** Shown after a request to join, and while it is pending. */
export const REQUEST_SENT_TEXT = '入群申请已成功提交，请耐心等待群主或管理员审核。'
const GROUP_FULL_TEXT = '该群人数已满，暂时无法加入'
const APPROVAL_TEXT = '确认群信息后提交申请，群主或管理员审核通过后即可进入群聊。'
const SINGLE_PAGE_TEXT = '请点击页面底部的“前往小程序”，进入后确认群信息并申请加入。'

/** How to join a group. */
interface JoinTexts {
  joinTypeText: string
  joinBadgeText: string
  joinNoteText: string
  buttonText: string
  buttonDisabled: boolean
}

/** By `joinType`: unknown, open for all, with approval. */
const joinTypes: Record<Group['joinType'], JoinTexts> = {
  0: {
    joinTypeText: '待确认',
    joinBadgeText: '加群信息',
    joinNoteText: APPROVAL_TEXT,
    buttonText: '暂无法加入',
    buttonDisabled: true,
  },
  1: {
    joinTypeText: '直接加入',
    joinBadgeText: '无需审核',
    joinNoteText: '确认群信息后，点击下方按钮即可加入并进入群聊。',
    buttonText: '加入群聊',
    buttonDisabled: false,
  },
  2: {
    joinTypeText: '申请审核',
    joinBadgeText: '需要审核',
    joinNoteText: APPROVAL_TEXT,
    buttonText: '申请加入',
    buttonDisabled: false,
  },
}

/** What is different for members, for users whose request is pending, and in a full group. */
const statusTexts = {
  none: {},
  member: { buttonText: '进入群聊', buttonDisabled: false },
  pending: { joinNoteText: REQUEST_SENT_TEXT, buttonText: '等待审核', buttonDisabled: true },
  groupFull: {
    joinBadgeText: '群人数已满',
    joinNoteText: GROUP_FULL_TEXT,
    buttonText: '群人数已满',
    buttonDisabled: true,
  },
} satisfies Record<string, Partial<JoinTexts>>

const hasReachedMaxMembers = ({ memberCount, maxMembers }: Group) =>
  memberCount !== null && maxMembers !== null && maxMembers > 0 && memberCount >= maxMembers

function getStatus(group: Group, { isFull }: JoinFlags): keyof typeof statusTexts {
  if (group.isMember) return 'member'
  if (isFull || hasReachedMaxMembers(group)) return 'groupFull'
  // With join type 1 no approval is needed any more, so an earlier request doesn't matter.
  return group.isApplying && group.joinType !== 1 ? 'pending' : 'none'
}

/** What the page itself changes about the button, whatever the group. */
function getPageButton({ isLoading, isSubmitting, isDone, isSinglePage }: JoinFlags): Partial<JoinTexts> {
  if (isSinglePage) return { buttonText: '前往小程序申请加入', buttonDisabled: false }
  if (isSubmitting) return { buttonText: '提交中...', buttonDisabled: true }
  if (isLoading) return { buttonText: '加载中...', buttonDisabled: true }
  return isDone ? { buttonDisabled: true } : {}
}

/** All texts of an invitation, and the state of its button. */
export function buildGroupJoinPageState(group: Group = unknownGroup, flags: JoinFlags = {}) {
  const status = getStatus(group, flags)
  const joinTexts: JoinTexts = {
    // Each line overrides those above it.
    ...joinTypes[group.joinType],
    ...(flags.isSinglePage && { joinNoteText: SINGLE_PAGE_TEXT }),
    ...statusTexts[status],
    ...getPageButton(flags),
  }
  return {
    groupName: group.name || '群聊',
    groupNumber: group.number || '--',
    memberCount: String(group.memberCount ?? '--'),
    groupIntro: group.intro || '群主暂未填写群介绍',
    isMember: status === 'member',
    isGroupFull: status === 'groupFull',
    ...joinTexts,
  }
}

export type GroupJoinPageState = ReturnType<typeof buildGroupJoinPageState>

/** For `catch`: replaces the server's text for a full group with the app's own. */
export function throwExplained(error: unknown): never {
  throw isGroupFullError(error) ? new Error(GROUP_FULL_TEXT) : error
}
