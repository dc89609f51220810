import { getUserSupplyV2ManagementList } from '@/api/supply'
import type { AnyKind } from './kinds'

/** The user's latest cards of one kind, including inactive ones. */
export const fetchOwnCards = async (kind: AnyKind) =>
  (await getUserSupplyV2ManagementList({ type: kind === 'other' ? 'all' : kind, status: 'all', behavior: 'all', sent_within_days: 'all', expire_within_days: 'all', keyword: '', page: 1, limit: 20 })).data.list

/** The ids of these cards' messages. */
export const fetchOwnEntryIds = async (kind: AnyKind) =>
  (await fetchOwnCards(kind)).flatMap(({ groups }) => groups).flatMap(({ entries }) => entries).map(({ entry_id }) => entry_id)
