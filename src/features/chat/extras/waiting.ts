import { watch } from 'vue'
import { findItem } from '@/domain/sharing/item'
import { consumeMarketShareChatSnapshot } from '@/domain/sharing/marketShare'
import { usePage } from '@/platform/pages'
import { useLoad } from '@/screen/useLoad'
import { defineExtra } from '../extra'
import { rememberIntroduced, wasIntroduced } from '../waiting/contactCards'
import { ORDER, provideMatters, REFUND } from '../waiting/matters'
import type { Matter } from '../waiting/matters'
import WaitingPlace from '../waiting/WaitingPlace.vue'

/** After opening the chat from a listing, a product or an order, offers to send its card from above the composer. */
export default defineExtra({
  in: ['private', 'service'],
  order: 10,
  views: { aboveComposer: WaitingPlace },

  setup({ room, send }) {
    const { query } = usePage<'/pages/chat/customer_list/chat'>()
    const snapshot = consumeMarketShareChatSnapshot(query)
    const listingId = snapshot?.spId ?? query.spId
    const matters = provideMatters([
      ...query.order_id ? [{ type: ORDER, content: query.order_id }] : [],
      ...Number(query.refund_order_id) ? [{ type: REFUND, content: query.refund_order_id! }] : [],
    ], (matter) => {
      const { opening } = room
      room.opening = undefined
      const isSent = send(matter)
      if (!isSent) room.opening = opening
      else if (listingId) rememberIntroduced(room.me.id, query.uuid!, listingId)
      return isSent
    })

    const found = useLoad(async () => ({ data: { item: await findItem(query, snapshot) } }))
    watch(() => found.data?.item, (item) => {
      const matter = { type: item!.type, content: String(item!.content) }
      matters.all = [matter, ...matters.all]
      if (snapshot && query.uuid) introduce(matter)
    }, { once: true })

    /**
     * Sends the listing's card to its owner before the first message. Only when the chat was opened from the listing's
     * page: a link can contain any id.
     */
    function introduce(matter: Matter) {
      room.opening = () => {
        if (!matters.all.includes(matter) || wasIntroduced(room.me.id, query.uuid!, listingId!)) return
        if (!matters.send(matter)) introduce(matter)
      }
    }
  },
})
