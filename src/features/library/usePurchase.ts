import { getDocument, orderDocument } from '@/api/library'
import type { DocumentRecord } from '@/api/library'
import type { Id } from '@/api/parameters'
import { isVip } from '@/domain/membership/vip'
import { createPayment } from '@/domain/money/pay'
import { usePaying } from '@/domain/money/usePaying'
import { besideOwnRecord } from '@/domain/people/ownRecord'
import { announceChange } from '@/screen/changes'
import { useAppStore } from '@/session/store'

declare module '@/screen/changes' {
  interface ChangingRecords { libraryDocument: DocumentRecord }
}

/** What this person pays: members have a price of their own for some documents. */
export const priceOf = ({ cost_type, price, discount_price }: DocumentRecord, isVip: boolean) => isVip && cost_type === 3 ? discount_price : price

const documentPayment = createPayment('document', {
  start: (id: Id, way) => orderDocument(id, way === 'wechat' ? 'routine' : way),
  isPaid: async id => (await getDocument(id)).data.is_buy === 1,
  about: id => id,
})

/** Buys a document at the price that the person has read; `done` runs when the money is there, or on its way. */
export function usePurchase(id: Id, done: () => unknown, refresh = done) {
  const paying = usePaying(documentPayment, () => done(), refresh)
  const buy = (amount: string) => paying.begin(id, amount, async () => {
    const { data } = await besideOwnRecord(() => getDocument(id)) // a membership may be over
    announceChange('libraryDocument', id, data)
    return priceOf(data, isVip(useAppStore().user))
  })
  return { paying, buy }
}
