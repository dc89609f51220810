import { isStaleError } from '@/domain/refusals'
import { showModal, toast, withLoading } from '@/platform/feedback'
import { topPage, usePage } from '@/platform/pages'
import { explainFailure } from '@/screen/problem'
import { isLoginFailure, isOutcomeUnknown } from '@/session/errors'

/**
 * Returns a function that sends a request, and resolves to whether it succeeded in the end. After a failure the user can
 * retry at once, unless the card's messages have changed meanwhile. `refresh` then loads their current state.
 */
export function useRequestWithRetry(refresh: () => Promise<unknown>) {
  const page = usePage()

  async function confirmRetry(error: unknown, failureTitle: string) {
    if (isStaleError(error)) {
      await showModal({
        title: failureTitle,
        content: '群聊消息状态或版本已变化，请刷新详情后重新选择。',
        confirmText: '刷新详情',
        showCancel: false,
      })
      await refresh().catch(async (reason: unknown) => toast(await explainFailure(reason, '详情加载失败，请重新加载')))
      return false
    }
    const dialogTexts = {
      title: isOutcomeUnknown(error) ? undefined : failureTitle, // it may have succeeded
      content: await explainFailure(error, `${failureTitle}，请稍后重试`),
    }
    if (topPage() === page)
      return (await showModal({ ...dialogTexts, cancelText: '暂不重试', confirmText: '重试' })).confirm
    void showModal({ ...dialogTexts, showCancel: false }) // the user has left the page, so there is nothing to retry
    return false
  }

  return async function runWithRetry(
    loadingText: string,
    failureTitle: string,
    request: () => Promise<unknown>,
  ): Promise<boolean> {
    try {
      await withLoading(loadingText, request(), page)
      return true
    } catch (error) {
      if (isLoginFailure(error)) throw error
      return (await confirmRetry(error, failureTitle)) && runWithRetry(loadingText, failureTitle, request)
    }
  }
}
