import { showModal } from '@/platform/feedback'
import { topPage } from '@/platform/pages'
import type { Page } from '@/platform/pages'
import { AlreadyDoneError } from '@/session/errors'

/**
 * For a request that fails because it was done already, with other content: offers to open the result, and answers it if the
 * user wants to see it. Throws any other error, and every one when the page was left.
 */
export const offerResult = <Result>(request: Promise<Result>, confirmText: string, page: Page) =>
  request.then(result => ({ result, isFormer: false }), async (error: unknown) => {
    if (!(error instanceof AlreadyDoneError) || topPage() !== page) throw error
    const { confirm } = await showModal({ content: error.message, cancelText: '返回', confirmText, page })
    return confirm ? { result: error.accept() as Result, isFormer: true } : undefined
  })
