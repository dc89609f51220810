import type { ManagedCardRecord } from '@/api/supply'
import { personal } from '@/session/personalStore'

/** The server tells about a card's groups only in the list, so the list leaves the record for the page of the card. */
const kept = (id: number | string) => personal(`my_publish_management_card_${id}`)

export const leaveCard = (record: ManagedCardRecord) => kept(record.card_id).set(record)
export const findCard = (id: number | string) => kept(id).getRecord<ManagedCardRecord>()
