import type { ManagedCardRecord } from '@/api/supply'
import { userStorage } from '@/session/userStorage'

/** Passes a card's record from the list to its own page, because only the list's response contains the groups. */
const storageOf = (id: number | string) => userStorage(`my_publish_management_card_${id}`)

export const storeCard = (record: ManagedCardRecord) => storageOf(record.card_id).set(record)
export const getStoredCard = (id: number | string) => storageOf(id).getRecord<ManagedCardRecord>()
