import type { RequestError } from '@/session/errors'
import { hasText } from '@/session/refusals'

/** Continues `session/refusals.ts`: refusals that are about groups, messages, goods and cards. */

// Groups

/** 群聊不存在或已解散. Status 410. */
export const isGroupDissolvedError = (error: unknown) => hasText(error, /解散/)

/** 该群人数已满, 成员数量已达上限. Status 409. */
export const isGroupFullError = (error: unknown) =>
  hasText(error, /群[聊组]?\s*(?:已满|满员)|(?:人数|成员数?量?).*(?:已满|满员|上限)/s)

// Messages. The server refuses sent ones over the socket, without a status. A code for each would be the better mark.

/** 消息已撤回或删除, as the reply to a request. Status 404. */
export const isMessageGoneError = (error: unknown) => hasText(error, /撤回|删除|不存在/)

/** 引用消息已撤回, 引用回复仅支持文字或图片消息 and others: without the quoted message, this one can be sent. */
export const isQuotedMessageError = (error: unknown) => hasText(error, /引用/)

/** 引用消息已撤回. */
export const isQuotedMessageWithdrawnError = (error: unknown) => hasText(error, /引用消息已撤回/)

/** 引用消息不存在. */
export const isQuotedMessageDeletedError = (error: unknown) => hasText(error, /引用消息不存在/)

/** 您没有权限@所有人. */
export const isMentionAllError = (error: unknown) => hasText(error, /^您没有权限@所有人$/)

// Goods and cards

/** 商品不存在或已下架, 信息不存在或已删除. Status 404. */
export const isOffSaleError = (error: unknown) => hasText(error, /下架|不存在|已删除/)

/** 卡片已关闭或已失效. Status 410. */
export const isCardClosedError = (error: unknown) => hasText(error, /关闭|下架/)

/** 卡片不存在或已失效. Status 410. */
export const isCardExpiredError = (error: unknown) => hasText(error, /失效|过期/)

/** 入口已变更，请刷新后重试. The card's entry has another card now. Status 409. */
export const isCardReplacedError = (error: unknown) => hasText(error, /入口已变更|刷新后重试/)

/**
 * 群聊消息版本已更新，请刷新后重试. The card's messages have changed or expired meanwhile, so that a retry would fail
 * again. Status 409.
 */
export const isStaleError = (error: unknown) =>
  hasText(error, /revision|版本|已更新|状态变化|刷新|已关闭|已失效|已过期|已结束|不存在/)

/** 仅会员可查看其他人的报价. Always with the status 400; 402 would need no sentence. */
export const isMembersOnlyError = (error: unknown) =>
  Number((Object(error) as Partial<RequestError>).status) === 400 && hasText(error, /仅会员可查看其他人的报价/)
