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

const GROUP_FULL_TEXT = '该群人数已满，暂时无法加入'
/** Shown after a request to join, and while it is pending. */
export const REQUEST_SENT_TEXT = '入群申请已成功提交，请耐心等待群主或管理员审核。'

/** By `joinType`: unknown, open for all, with approval. */
const joinTypeTexts = [
  { text: '待确认', badge: '加群信息', button: '暂无法加入' },
  { text: '直接加入', badge: '无需审核', button: '加入群聊' },
  { text: '申请审核', badge: '需要审核', button: '申请加入' },
] as const

const hasReachedMaxMembers = ({ memberCount, maxMembers }: Group) => memberCount !== null && Number(maxMembers) > 0 && memberCount >= Number(maxMembers)

/** All texts of an invitation, and the state of its button. */
export function buildGroupJoinPageState(group: Group = unknownGroup, flags: JoinFlags = {}) {
  const { isLoading = false, isSubmitting = false, isDone = false, isSinglePage = false } = flags
  const isBusy = isLoading || isSubmitting || isDone
  const isMember = group.isMember === true
  const isGroupFull = !isMember && (hasReachedMaxMembers(group) || flags.isFull === true)
  const texts = joinTypeTexts[group.joinType]
  // With join type 1 no approval is needed any more, so an earlier request doesn't matter.
  const isRequestPending = !isMember && !isGroupFull && group.isApplying && group.joinType !== 1

  return {
    groupName: group.name || '群聊',
    groupNumber: group.number || '--',
    memberCount: String(group.memberCount ?? '--'),
    groupIntro: group.intro || '群主暂未填写群介绍',
    isMember,
    isGroupFull,
    joinTypeText: texts.text,
    joinBadgeText: isGroupFull ? '群人数已满' : texts.badge,
    joinNoteText: isRequestPending ? REQUEST_SENT_TEXT : getJoinNote(group, isGroupFull, isSinglePage),
    buttonText: getButtonText(),
    buttonDisabled: !isSinglePage && (isBusy || isGroupFull || isRequestPending || (!isMember && !group.joinType)),
  }

  function getButtonText() {
    if (isSinglePage) return '前往小程序申请加入'
    if (isSubmitting) return '提交中...'
    if (isLoading) return '加载中...'
    if (isMember) return '进入群聊'
    if (isRequestPending) return '等待审核'
    return isGroupFull ? '群人数已满' : texts.button
  }
}

export type GroupJoinPageState = ReturnType<typeof buildGroupJoinPageState>

function getJoinNote({ joinType }: Group, isGroupFull: boolean, isSinglePage: boolean) {
  if (isGroupFull) return GROUP_FULL_TEXT
  if (isSinglePage) return '请点击页面底部的“前往小程序”，进入后确认群信息并申请加入。'
  return joinType === 1
    ? '确认群信息后，点击下方按钮即可加入并进入群聊。'
    : '确认群信息后提交申请，群主或管理员审核通过后即可进入群聊。'
}

/** For `catch`: replaces the server's text for a full group with the app's own. */
export function throwExplained(error: unknown): never {
  throw isGroupFullError(error) ? new Error(GROUP_FULL_TEXT) : error
}
