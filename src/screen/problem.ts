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

export async function toProblem(error: unknown): Promise<Problem> {
  if (isLoginFailure(error)) return { kind: 'guest', text: '' }
  if (!await isOnline()) return { kind: 'offline', text: '' }
  return { kind: 'error', text: getErrorMessage(isBare(error) ? '' : error, '加载失败，请重试') }
}

/** What to tell the person about something that didn't work. */
export async function explainFailure(error: unknown, fallback?: string) {
  if (!isBare(error)) return getErrorMessage(error, fallback)
  return await isOnline() ? getErrorMessage('', fallback) : OFFLINE
}
