import type { ManagedCardRecord } from '@/api/supply'
import { userStorage } from '@/session/userStorage'

/** Passes a card's record from the list to its own page, because only the list's reply contains the groups. */
const getCardStorage = (id: number | string) => userStorage(`my_publish_management_card_${id}`)

export const storeCard = (record: ManagedCardRecord) => getCardStorage(record.card_id).set(record)
export const getStoredCard = (id: number | string) => getCardStorage(id).getRecord<ManagedCardRecord>()
