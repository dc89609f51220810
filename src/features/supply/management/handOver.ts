import type { ManagedCardRecord } from '@/api/supply'
import { userStorage } from '@/session/userStorage'

/** Passes a card's record from the list to its own page, because only the list's response contains the groups. */
const kept = (id: number | string) => userStorage(`my_publish_management_card_${id}`)

export const leaveCard = (record: ManagedCardRecord) => kept(record.card_id).set(record)
export const findCard = (id: number | string) => kept(id).getRecord<ManagedCardRecord>()
