import { getErrorMessage, isRefusal } from './errors'

/**
 * Refusals that the app tells apart by the server's sentences, because nearly all have the status 400. A sentence that
 * changes there has to change here. The status in each comment would be the better mark, if the server sent it.
 * `domain/refusals.ts` has those that the first screen doesn't need, and its test lists all sentences.
 */

/** For an error or its text, like all functions here. */
export const hasText = (error: unknown, pattern: RegExp) => pattern.test(getErrorMessage(error, ''))

/** 系统繁忙，请稍后重试. Status 429. */
export const asksToRetry = (error: unknown) => hasText(error, /重试|再试|稍[后候等]/)

/**
 * Whether a lookup was rejected for good: the record is gone, or not for this user. A server that asks to try again has
 * told nothing.
 */
export const isFinalRefusal = (error: unknown) => isRefusal(error) && !asksToRetry(error)

/**
 * 商品不存在或已下架, 只有店主可以管理这家店铺. The record is gone (status 404), or not for this user (403): a retry
 * would fail, too.
 */
export const isUnavailableError = (error: unknown) =>
  !asksToRetry(error) &&
  hasText(
    error,
    /不存在|没有(?!响应)|已(?:下架|停用|删除|失效|过期|关闭|结束|取消|撤回|解散|注销|移出|移除|售罄|兑完|申请过)|只[有能剩]|仅限|限购|单独购买|不能申请|无权|权限|会员|不是|不在/,
  )

/**
 * 你已不在该群聊中 (status 403), 群聊不存在或已解散 (410). The user isn't a member of the group, or it is gone. Only
 * for errors from the server: messages can contain the same words.
 */
export const isMembershipError = (error: unknown) =>
  hasText(error, /移出群|移除群|踢出群|不在.*群|不是.*群成员|非群成员|已退群|已退出群|群.*已解散/s)
