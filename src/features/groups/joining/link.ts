import type { GroupQuery } from '@/api/groups'
import { readSnapshot } from '@/domain/cards/share/snapshot'
import { firstNonEmptyText, pickAll } from '@/domain/fields'
import { isJoinMethod } from '@/domain/groups/joinLink'
import type { JoinMethod } from '@/domain/groups/joinLink'
import { queryOf } from '@/platform/pages/address'

type Query = Readonly<Record<string, string | undefined>>

/** The query of a link into a group. Its names are those of links in use. */
export interface JoinLink {
  /** Undefined if the link names no group. */
  group: GroupQuery | undefined
  joinMethod: JoinMethod
  /**
   * A card that was shared from the group, to be opened in its chat. Empty without one. With a card, the user joins
   * without a tap.
   */
  card: Partial<Record<typeof cardFields[number], string>>
}

const cardFields = ['supply_card_id', 'supply_card_type', 'supply_card_title', 'supply_card_snapshot'] as const

export function readJoinLink(query: Query): JoinLink {
  const values = query.q?.includes('?') ? readScannedCode(query) : query
  const method = values.join_method || values.joinMethod
  const card: JoinLink['card'] = Object.fromEntries(cardFields.map(name => [name, firstNonEmptyText(...pickAll(values, name))]).filter(([, text]) => text))
  return {
    group: readGroupQuery(values),
    joinMethod: isJoinMethod(method) ? method : 'scan',
    card: card.supply_card_id || readSnapshot(card.supply_card_snapshot ?? '') ? card : {},
  }
}

/** The group in a query, by id or by public number. */
export function readGroupQuery({ groupId, groupNumber, group_number }: Query): GroupQuery | undefined {
  const id = Number.parseInt(groupId ?? '', 10)
  if (id > 0) return { group_id: id }
  const number = groupNumber || group_number
  return number ? { group_number: number } : undefined
}

/** A scanned code passes its whole address in `q`. Its fields override the others. */
function readScannedCode({ q = '', ...beside }: Query): Query {
  const scanned = queryOf(q.replaceAll('+', ' '))
  return { ...beside, ...scanned }
}
