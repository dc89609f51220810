import { readItem } from '@/domain/sharing/item'
import { resolveMarketShareChatOptions } from '@/domain/sharing/marketShare'
import { usePage } from '@/platform/pages'
import { defineExtra } from '../extra'
import { rememberIntroduced, wasIntroduced } from '../waiting/contactCards'
import { ORDER, provideMatters, REFUND } from '../waiting/matters'
import type { Matter } from '../waiting/matters'
import WaitingPlace from '../waiting/WaitingPlace.vue'

/** Who comes from a listing, from goods or from an order finds it above the composer, ready to be sent. */
export default defineExtra({
  in: ['private', 'service'],
  order: 10,
  views: { aboveComposer: WaitingPlace },

  setup({ room, send }) {
    const { query: address } = usePage<'/pages/chat/customer_list/chat'>()
    const query = resolveMarketShareChatOptions(address)
    const item = readItem(query)
    const matters = provideMatters([
      ...item ? [{ type: item.type, content: String(item.content) }] : [],
      ...query.order_id ? [{ type: ORDER, content: query.order_id }] : [],
      ...Number(query.refund_order_id) ? [{ type: REFUND, content: query.refund_order_id! }] : [],
    ], (matter) => {
      const { opening } = room
      room.opening = undefined
      const isSent = send(matter)
      if (!isSent) room.opening = opening
      else if (query.spId) rememberIntroduced(room.me.id, query.uuid!, query.spId)
      return isSent
    })

    /** The owner of a listing learns what it is about with the first words. */
    function introduce(matter: Matter) {
      room.opening = () => {
        if (!matters.all.includes(matter) || wasIntroduced(room.me.id, query.uuid!, query.spId!)) return
        if (!matters.send(matter)) introduce(matter)
      }
    }
    if (address.marketShare === '1' && query.uuid && item) introduce(matters.all[0]!)
  },
})
