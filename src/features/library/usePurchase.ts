import { computed } from 'vue'
import { getDocument, orderDocument } from '@/api/library'
import type { DocumentRecord } from '@/api/library'
import type { Id } from '@/api/parameters'
import { usePaying } from '@/domain/money/usePaying'
import { useAppStore } from '@/session/store'

export function useIsMember() {
  const store = useAppStore()
  return computed(() => Number(store.user.is_svip) > 0)
}

/** What this person pays: members have a price of their own for some documents. */
export const priceOf = ({ cost_type, price, discount_price }: DocumentRecord, isMember: boolean) => isMember && cost_type === 3 ? discount_price : price

/** Buys a document; `done` runs when the money is there, or on its way. */
export function usePurchase(id: Id, done: () => unknown) {
  const paying = usePaying(() => done())
  const buy = (amount: string) => paying.begin({
    amount,
    start: way => orderDocument(id, way === 'wechat' ? 'routine' : way),
    isPaid: async () => (await getDocument(id)).data.is_buy === 1,
  })
  return { paying, buy }
}
