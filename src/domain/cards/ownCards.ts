import { getUserSupplyV2ManagementList } from '@/api/supply'
import type { AnyKind } from './kinds'

/** What the person has published last of one kind, also what is over by now. */
export const fetchOwnCards = async (kind: AnyKind) =>
  (await getUserSupplyV2ManagementList({ type: kind === 'other' ? 'all' : kind, status: 'all', behavior: 'all', sent_within_days: 'all', expire_within_days: 'all', keyword: '', page: 1, limit: 20 })).data.list
