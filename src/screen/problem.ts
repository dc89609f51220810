import { isOnline } from '@/platform/network'
import { getErrorMessage, isLoginFailure, isRefusal, isUnanswered, createUnknownOutcomeError } from '@/session/errors'
import type { RequestError } from '@/session/errors'
import { isUnavailableError } from '@/session/refusals'

export const OFFLINE_TEXT = '网络不可用，请检查后重试'

/** Why a page has no content. `guest`: visitors have to sign in. `error`: any other failure, such as no reply. */
export interface Problem {
  /** `refused`: the server has rejected the request. See `isFinal`. */
  kind: 'guest' | 'offline' | 'refused' | 'error'
  /** Empty for `guest` and `offline`, which have fixed texts on the page. */
  text: string
}

/** For a reply that can't be rendered. Without a text, so the page shows only the title 加载失败. */
export const RENDER_PROBLEM: Problem = { kind: 'error', text: '' }

/** Milliseconds until the page shows a timeout. A later reply is still used. */
export const LOAD_TIMEOUT = 15_000
export const TIMEOUT_PROBLEM: Problem = { kind: 'error', text: '服务器没有响应，请稍后再试' }

/** The record is gone, or not for this user: a retry would fail, too. */
export const isFinal = ({ kind, text }: Problem) => kind === 'refused' && isUnavailableError(text)

/** Whether the same call may succeed later. */
export const canRetry = (problem?: Problem) => problem !== undefined && problem.kind !== 'guest' && !isFinal(problem)

/**
 * The server's own message, if there was a reply. The request layer's messages don't help the user, and neither do
 * texts without Chinese, such as Server Error: they are for developers.
 */
export function getReason(error: unknown, fallback?: string) {
  const reason = getErrorMessage(isUnanswered(error) ? '' : error, fallback)
  return /^\P{Script=Han}+$/u.test(reason) ? getErrorMessage('', fallback) : reason
}

export async function toProblem(error: unknown): Promise<Problem> {
  if (isLoginFailure(error)) return { kind: 'guest', text: '' }
  if (!(await isOnline())) return { kind: 'offline', text: '' }
  const reason = isRefusal(error) && getReason(error, '')
  return reason ? { kind: 'refused', text: reason } : { kind: 'error', text: getReason(error, '加载失败，请重试') }
}

/** The text that tells the user why something failed. */
export async function explainFailure(error: unknown, fallback?: string) {
  if ((Object(error) as Partial<RequestError>).maybeApplied) return createUnknownOutcomeError().message
  return isUnanswered(error) && !(await isOnline()) ? OFFLINE_TEXT : getReason(error, fallback)
}
