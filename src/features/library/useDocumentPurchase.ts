import { getDocument, orderDocument } from '@/api/library'
import type { DocumentRecord } from '@/api/library'
import type { Id } from '@/api/parameters'
import { isVip } from '@/domain/membership/vip'
import { createPayment } from '@/domain/money/pay'
import { usePaymentSheet } from '@/domain/money/usePaymentSheet'
import { withOwnProfile } from '@/domain/people/ownProfile'
import { announceChange } from '@/screen/changes'
import { useAppStore } from '@/session/store'
import { hasMemberDiscount } from './documentAccess'

declare module '@/screen/changes' {
  interface ChangingRecords {
    libraryDocument: DocumentRecord
  }
}

export const getUserPrice = (document: DocumentRecord, isMember: boolean) =>
  isMember && hasMemberDiscount(document) ? document.discount_price : document.price

const documentPayment = createPayment('document', {
  start: (id: Id, way) => orderDocument(id, way === 'wechat' ? 'routine' : way), // the server's word for WeChat
  isPaid: async id => (await getDocument(id)).data.is_buy === 1,
  scope: id => id,
})

/**
 * Buys a document for the price that was shown. `onPaid` runs once the payment has arrived or is pending,
 * `onEarlierPayment` if it turns out that an earlier attempt was paid.
 */
export function useDocumentPurchase(id: Id, onPaid: () => unknown, onEarlierPayment = onPaid) {
  // Without the payment's result, which `onPaid` doesn't expect.
  const payment = usePaymentSheet(documentPayment, () => onPaid(), onEarlierPayment)
  /** Throws if the user has bought the document meanwhile, such as on another phone. The page then shows that, too. */
  async function price() {
    // Also reloads the user, whose membership may have ended.
    const { data } = await withOwnProfile(() => getDocument(id))
    announceChange('libraryDocument', id, data)
    if (data.is_buy === 1) {
      payment.close()
      throw new Error('您已购买该文档，无需再次付款')
    }
    return getUserPrice(data, isVip(useAppStore().user))
  }
  const buy = (amount: string) => payment.show(id, amount, { price })
  return { payment, buy }
}
