import { watch } from 'vue'
import { getFacts, isActive, readCard } from '@/domain/cards/card'
import type { SupplyCard } from '@/domain/cards/card'
import { kinds, readCardKind } from '@/domain/cards/kinds'
import { fetchCard } from '@/domain/cards/server'
import { readSnapshot } from '@/domain/cards/share/snapshot'
import { groupIdOf } from '@/domain/messages/chat'
import { useRoomActions } from '@/domain/messages/roomActions'
import { toast } from '@/platform/feedback'
import { usePage } from '@/platform/pages'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { getErrorMessage, isRefusal } from '@/session/errors'
import type { Demand } from '../demand/useDemand'
import type { Room } from '../room'

const CLOSED = '该卡片已关闭'
const OVER = '该卡片已失效'

/** Opens the card of a shared link once the messages are loaded, and similar cards in the group's history. */
export function useSharedCard(room: Room, demand: Demand, showDetail: (card: SupplyCard) => void) {
  const { query } = usePage<'/pages/chat/customer_list/chat'>()
  const isHere = useStaleGuard().start()
  const actions = useRoomActions()
  const id = query.supply_card_id || query.supplyCardId || ''
  const snapshot = readSnapshot(query.supply_card_snapshot || query.supplyCardSnapshot || '')
  if (!id && !snapshot) return

  /** The card from the link's query, used until the server responds. */
  const readLink = (): SupplyCard => ({
    ...readCard({
      msn_type: kinds.inquiry.older!.message,
      market_product_name: query.supply_card_title || query.supplyCardTitle,
      ...snapshot,
      post_type: readCardKind(query.supply_card_type || query.supplyCardType) ?? snapshot?.post_type ?? 'inquiry',
      post_id: id,
      group_id: groupIdOf(room.chat),
    }),
    isUnchecked: true,
  })

  /** Returns the card, or the reason why it can't be shown. */
  async function findCard(): Promise<SupplyCard | string> {
    let card = readLink()
    try {
      card = await fetchCard(card)
    } catch (error) {
      if (isRefusal(error)) return explain(getErrorMessage(error, CLOSED))
    }
    if (isActive(card)) return card
    return card.status === 'closed' ? CLOSED : OVER
  }

  async function open() {
    const found = await findCard()
    if (!isHere()) return
    if (typeof found === 'string') {
      actions.showNotice?.()
      return toast(found)
    }
    demand.show(found.kind === 'other' ? 'all' : found.kind, getFacts(found).model)
    showDetail(found)
  }

  let isOpened = false
  watch(() => room.history !== 'loading', (isReady) => {
    if (!isReady || isOpened) return
    isOpened = true
    void open()
  }, { immediate: true })
}

function explain(refusal: string) {
  if (/关闭|下架/.test(refusal)) return CLOSED
  return /失效|过期/.test(refusal) ? OVER : refusal
}
