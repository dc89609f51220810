import { showModal } from '@/platform/feedback'
import { topPage } from '@/platform/pages'
import type { Page } from '@/platform/pages'
import { AlreadyDoneError } from '@/session/errors'

/**
 * Waits for a request that can be done only once, such as an order. If it was already done with other content, offers
 * to open the existing result instead. Resolves with nothing if the user declines. Throws all other errors, and if the
 * user has left the page, the `AlreadyDoneError` as well.
 */
export const offerExistingResult = <Result>(request: Promise<Result>, confirmText: string, page: Page) =>
  request.then(
    result => ({ result, isExisting: false }),
    async (error: unknown) => {
      if (!(error instanceof AlreadyDoneError) || topPage() !== page) throw error
      const { confirm } = await showModal({ content: error.message, cancelText: '返回', confirmText, page })
      return confirm ? { result: error.accept() as Result, isExisting: true } : undefined // `accept` sends nothing
    },
  )
