import type { GroupQuery } from '@/api/groups'
import { isJoinMethod } from '@/domain/groups/joinLink'
import type { JoinMethod } from '@/domain/groups/joinLink'
import { queryOf } from '@/platform/pages/address'

type Query = Readonly<Record<string, string | undefined>>

/** What brought somebody here, in the spelling of the links in use. */
export interface JoinLink {
  /** Nothing when the link names no group. */
  group: GroupQuery | undefined
  joinMethod: JoinMethod
  /** A card that was shared from the group. The chat opens it. */
  card: { supply_card_id?: string, supply_card_type?: string, supply_card_title?: string, supply_card_snapshot?: string }
}

export function readJoinLink(query: Query): JoinLink {
  const values = query.q?.includes('?') ? readScannedCode(query) : query
  const id = Number.parseInt(values.groupId ?? '', 10)
  const number = values.groupNumber || values.group_number
  const method = values.join_method || values.joinMethod
  const card = {
    supply_card_id: values.supply_card_id || values.supplyCardId,
    supply_card_type: values.supply_card_type || values.supplyCardType,
    supply_card_title: values.supply_card_title || values.supplyCardTitle,
    supply_card_snapshot: values.supply_card_snapshot || values.supplyCardSnapshot,
  }
  return {
    group: id > 0 ? { group_id: id } : number ? { group_number: number } : undefined,
    joinMethod: isJoinMethod(method) ? method : 'scan',
    card: Object.fromEntries(Object.entries(card).filter(([, value]) => value)),
  }
}

/** A scanned code hands over its whole address; what it says counts more than what stands beside it. */
function readScannedCode({ q = '', ...beside }: Query): Query {
  const scanned = queryOf(q.replaceAll('+', ' '))
  return { ...beside, ...scanned }
}
