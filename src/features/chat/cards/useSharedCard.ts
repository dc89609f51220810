import { watch } from 'vue'
import { getGroupSupplyDetail } from '@/api/supply'
import { getFacts, isActive, readCard } from '@/domain/cards/card'
import type { SupplyCard } from '@/domain/cards/card'
import { kinds, readCardKind } from '@/domain/cards/kinds'
import { readSnapshot } from '@/domain/cards/share/snapshot'
import { groupIdOf } from '@/domain/messages/chat'
import { useRoomActions } from '@/domain/messages/roomActions'
import { toast } from '@/platform/feedback'
import { usePage } from '@/platform/pages'
import { useCurrent } from '@/screen/useCurrent'
import { getErrorMessage } from '@/session/errors'
import type { Demand } from '../demand/useDemand'
import type { Room } from '../room'

const CLOSED = '该卡片已关闭'
const OVER = '该卡片已失效'

/** Who has followed the link of a shared card finds it open as soon as the messages are there, and its like in the group's history. */
export function useSharedCard(room: Room, demand: Demand, look: (card: SupplyCard) => void) {
  const { query } = usePage<'/pages/chat/customer_list/chat'>()
  const isHere = useCurrent().begin()
  const actions = useRoomActions()
  const id = query.supply_card_id || query.supplyCardId || ''
  const snapshot = query.supply_card_snapshot || query.supplyCardSnapshot || ''
  if (!id && !snapshot) return

  /** What the link itself tells; the server knows better. */
  function readLink() {
    const told = readSnapshot(snapshot)
    const kind = readCardKind(query.supply_card_type || query.supplyCardType) ?? readCardKind(told?.post_type) ?? 'inquiry'
    return {
      msn_type: kinds[kind].older?.message,
      market_product_name: query.supply_card_title || query.supplyCardTitle,
      ...told,
      post_type: kind,
      post_id: id,
      group_id: groupIdOf(room.chat),
    }
  }

  /** Answers the card, or why it can't be shown. */
  async function find(): Promise<SupplyCard | string> {
    const link = readLink()
    let card = readCard(link)
    try {
      if (id) card = readCard({ ...link, ...(await getGroupSupplyDetail({ id, group_id: link.group_id, post_type: link.post_type })).data })
    } catch (error) {
      const text = getErrorMessage(error, '')
      if (/关闭|下架/.test(text)) return CLOSED
      if (/失效|过期/.test(text)) return OVER
    }
    if (isActive(card)) return card
    return card.status === 'closed' ? CLOSED : OVER
  }

  async function open() {
    const found = await find()
    if (!isHere()) return
    if (typeof found === 'string') {
      actions.showNotice?.()
      return toast(found)
    }
    demand.show(found.kind === 'other' ? 'all' : found.kind, getFacts(found).model)
    look(found)
  }

  let isOpened = false
  watch(() => room.history !== 'loading', (isReady) => {
    if (!isReady || isOpened) return
    isOpened = true
    void open()
  }, { immediate: true })
}
