import { getUserSupplyV2ManagementList } from '@/api/supply'
import type { ManagedCardRecord } from '@/api/supply'
import type { IsNew } from '@/session/createIdempotentCall'
import type { AnyKind } from './kinds'

/** The user's latest cards of one kind, including inactive ones. For `other`, those of all kinds. */
export const fetchOwnCards = async (kind: AnyKind) =>
  (
    await getUserSupplyV2ManagementList({
      type: kind === 'other' ? 'all' : kind,
      status: 'all',
      behavior: 'all',
      sent_within_days: 'all',
      expire_within_days: 'all',
      keyword: '',
      page: 1,
      limit: 20,
    })
  ).data.list

/**
 * Whether a card has a new entry in one of the groups. Checks every entry, also after a new one: `isNew` throws for a
 * missing id, because the outcome is unknown then.
 */
export const hasNewEntry = (groups: ManagedCardRecord['groups'], isNew: IsNew) =>
  groups.flatMap(({ entries }) => entries).filter(({ entry_id }) => isNew(entry_id)).length > 0

/** The ids of these cards' entries in all groups. */
export const fetchOwnEntryIds = async (kind: AnyKind) =>
  (await fetchOwnCards(kind))
    .flatMap(({ groups }) => groups)
    .flatMap(({ entries }) => entries)
    .map(({ entry_id }) => entry_id)
