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
 * `taskName` names the action for a user who has left its page.
 */
export async function showError(error: unknown, fallback?: string, taskName = '') {
  const { unknown, maybeApplied } = Object(error) as Partial<RequestError>
  if (unknown || maybeApplied || error instanceof AlreadyDoneError) void showModal({ content: withTaskName(await explainFailure(error), taskName), showCancel: false }) // too important for a toast
  else if (!isLoginFailure(error)) toast(withTaskName(await explainFailure(error, fallback), taskName))
  else if (!useAppStore().isLogin && !isAuthFlowPagePath(pages.value.at(-1)?.url ?? '')) toLogin()
}

const withTaskName = (text: string, taskName: string) => taskName && text && !text.startsWith(taskName) ? `${taskName}：${text}` : text
