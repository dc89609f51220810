import { showPaymentResult } from '@/domain/money/pay'
import type { PaymentResult } from '@/domain/money/pay'
import { toast } from '@/platform/feedback'

/**
 * Shows how the payment of a new order has ended. If the user has opened another page meanwhile, they don't see that
 * the order still waits for its payment. Then `unpaidText` says so.
 */
export function showCheckoutResult(
  result: PaymentResult,
  { hasLeft, unpaidText }: { hasLeft: boolean; unpaidText: string },
) {
  // An important failure says what becomes of the money.
  const isUnpaid = result === 'cancelled' || (typeof result === 'object' && 'failed' in result && !result.isImportant)
  if (hasLeft && isUnpaid) toast(unpaidText)
  else showPaymentResult(result)
}
