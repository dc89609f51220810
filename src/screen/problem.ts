import { isOnline } from '@/platform/network'
import { getErrorMessage, isLoginFailure } from '@/session/errors'

export const OFFLINE = '网络不可用，请检查后重试'

/** Why there is nothing to show. */
export interface Problem {
  kind: 'guest' | 'offline' | 'error'
  text: string
}

/** A text without any record is all that the request layer can say when there was no answer. It tells the person nothing. */
const isBare = (error: unknown) => typeof error === 'string'

/** The server's own words, if it has said any. */
export const reasonOf = (error: unknown, fallback?: string) => getErrorMessage(isBare(error) ? '' : error, fallback)

export async function toProblem(error: unknown): Promise<Problem> {
  if (isLoginFailure(error)) return { kind: 'guest', text: '' }
  if (!await isOnline()) return { kind: 'offline', text: '' }
  return { kind: 'error', text: reasonOf(error, '加载失败，请重试') }
}

/** What to tell the person about something that didn't work. */
export async function explainFailure(error: unknown, fallback?: string) {
  return isBare(error) && !await isOnline() ? OFFLINE : reasonOf(error, fallback)
}
