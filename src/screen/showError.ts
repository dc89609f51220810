import { showModal, toast } from '@/platform/feedback'
import { pages } from '@/platform/pages'
import { AlreadyDoneError, isLoginFailure } from '@/session/errors'
import type { RequestError } from '@/session/errors'
import { isAuthFlowPagePath } from '@/session/loginReturn'
import { toLogin } from '@/session/loginState'
import { useAppStore } from '@/session/store'
import { explainFailure } from './problem'

/**
 * Shows why an action of the user has failed. If the login has expired, opens the login page, which then returns here.
 * `about` names the action for a user who has left its page.
 */
export async function showError(error: unknown, fallback?: string, about = '') {
  const { unknown, maybeApplied } = Object(error) as Partial<RequestError>
  if (unknown || maybeApplied || error instanceof AlreadyDoneError) void showModal({ content: named(await explainFailure(error), about), showCancel: false }) // too important for a toast
  else if (!isLoginFailure(error)) toast(named(await explainFailure(error, fallback), about))
  else if (!useAppStore().isLogin && !isAuthFlowPagePath(pages.value.at(-1)?.url ?? '')) toLogin()
}

const named = (text: string, about: string) => about && text && !text.startsWith(about) ? `${about}：${text}` : text
