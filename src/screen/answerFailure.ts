import { showModal, toast } from '@/platform/feedback'
import { pages } from '@/platform/pages'
import { isLoginFailure } from '@/session/errors'
import type { RequestError } from '@/session/errors'
import { isAuthFlowPagePath } from '@/session/loginReturn'
import { toLogin } from '@/session/loginState'
import { useAppStore } from '@/session/store'
import { explainFailure } from './problem'

/** For what a tap has asked for: the person reads why it didn't work. When their login turns out to be over, they sign in and come back here. */
export async function answerFailure(error: unknown, fallback?: string) {
  const { unknown, mayBeDone } = Object(error) as Partial<RequestError>
  if (unknown || mayBeDone) void showModal({ content: await explainFailure(error), showCancel: false }) // too much depends on it for a toast
  else if (!isLoginFailure(error)) toast(await explainFailure(error, fallback))
  else if (!useAppStore().isLogin && !isAuthFlowPagePath(pages.value.at(-1)?.url ?? '')) toLogin()
}
