import { isOnline } from '@/platform/network'
import { getErrorMessage, isLoginFailure } from '@/session/errors'

export const OFFLINE = '网络不可用，请检查后重试'

/** Why there is nothing to show. */
export interface Problem {
  kind: 'guest' | 'offline' | 'error'
  text: string
}

export async function toProblem(error: unknown): Promise<Problem> {
  if (isLoginFailure(error)) return { kind: 'guest', text: '' }
  if (!await isOnline()) return { kind: 'offline', text: '' }
  return { kind: 'error', text: getErrorMessage(error, '加载失败，请重试') }
}

/** What to tell the person about something that didn't work. */
export async function explainFailure(error: unknown, fallback?: string) {
  const hasNoAnswer = typeof error === 'string' // a bare text is all that the request layer can say then
  return hasNoAnswer && !await isOnline() ? OFFLINE : getErrorMessage(error, fallback)
}
