import type { ManagedCardRecord } from '@/api/supply'
import { emitAppEvent } from '@/platform/events'
import { personal } from '@/session/personalStore'

declare module '@/platform/events' { interface AppEvents { own_cards_changed: void } }

/** The server tells about a card's groups only in the list, so the list leaves the record for the page of the card. */
const kept = (id: number | string) => personal(`my_publish_management_card_${id}`)

export const leaveCard = (record: ManagedCardRecord) => kept(record.card_id).set(record)
export const findCard = (id: number | string) => kept(id).getRecord<ManagedCardRecord>()

/** Set when something has changed that the list doesn't show yet. */
const refresh = personal('my_publish_management_refresh')

/** The list looks when it comes into sight; it may be there already when the answer was slow. */
export function askForRefresh() {
  refresh.set(true)
  emitAppEvent('own_cards_changed')
}

export function takeRefresh() {
  const isWanted = refresh.get() === true
  if (isWanted) refresh.remove()
  return isWanted
}
