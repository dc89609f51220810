import { isOnline } from '@/platform/network'
import { getErrorMessage, isLoginFailure } from '@/session/errors'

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
