import { emitAppEvent } from '@/platform/events'
import { showModal, toast } from '@/platform/feedback'
import { pages } from '@/platform/pages'
import { captureUser } from '@/platform/userSwitch'
import { AlreadyDoneError, isLoginFailure, isOutcomeUnknown } from '@/session/errors'
import type { RequestError } from '@/session/errors'
import { isAuthFlowPagePath } from '@/session/loginReturn'
import { toLogin } from '@/session/loginState'
import { useAppStore } from '@/session/store'
import { explainFailure } from './problem'

/**
 * Shows why an action of the user has failed. If the login has expired, opens the login page, which then returns here.
 * The login page isn't opened if the user is signing in already, or has signed in again. If the outcome is unknown, and
 * the reply still arrives, also tells the user that the action has succeeded.
 * `taskName` names the action for a user who has left its page.
 */
export async function showError(error: unknown, fallback?: string, taskName = '') {
  if (isLoginFailure(error)) {
    const isSigningIn = isAuthFlowPagePath(pages.value.at(-1)?.url ?? '')
    if (!useAppStore().isLogin && !isSigningIn) toLogin()
    return
  }
  void announceLateSuccess(error)
  const isTooImportantForToast = isOutcomeUnknown(error) || error instanceof AlreadyDoneError
  if (isTooImportantForToast)
    void showModal({ content: withTaskName(await explainFailure(error), taskName), showCancel: false })
  else toast(withTaskName(await explainFailure(error, fallback), taskName))
}

async function announceLateSuccess(error: unknown) {
  const { lateSuccess, resultPage } = Object(error) as Partial<RequestError>
  const isSameUser = captureUser()
  if (!(await lateSuccess) || !isSameUser()) return
  toast(resultPage ? `刚才的提交已成功，请到${resultPage}查看` : '刚才的操作已成功', 'success')
  emitAppEvent('page_invalidated')
}

const withTaskName = (text: string, taskName: string) =>
  taskName && text && !text.startsWith(taskName) ? `${taskName}：${text}` : text
