import { showModal, toast } from '@/platform/feedback'
import { pages } from '@/platform/pages'
import { AlreadyDoneError, isLoginFailure, isOutcomeUnknown } from '@/session/errors'
import { isAuthFlowPagePath } from '@/session/loginReturn'
import { toLogin } from '@/session/loginState'
import { useAppStore } from '@/session/store'
import { explainFailure } from './problem'

/**
 * Shows why an action of the user has failed. If the login has expired, opens the login page, which then returns here.
 * The login page isn't opened if the user is signing in already, or has signed in again.
 * `taskName` names the action for a user who has left its page.
 */
export async function showError(error: unknown, fallback?: string, taskName = '') {
  if (isLoginFailure(error)) {
    const isSigningIn = isAuthFlowPagePath(pages.value.at(-1)?.url ?? '')
    if (!useAppStore().isLogin && !isSigningIn) toLogin()
    return
  }
  const isTooImportantForToast = isOutcomeUnknown(error) || error instanceof AlreadyDoneError
  if (isTooImportantForToast) void showModal({ content: withTaskName(await explainFailure(error), taskName), showCancel: false })
  else toast(withTaskName(await explainFailure(error, fallback), taskName))
}

const withTaskName = (text: string, taskName: string) => taskName && text && !text.startsWith(taskName) ? `${taskName}：${text}` : text
