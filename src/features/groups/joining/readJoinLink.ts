import type { GroupQuery } from '@/api/groups'
import { readSnapshot } from '@/domain/cards/share/snapshot'
import { firstNonEmptyText, pickAll } from '@/domain/fields'
import { isJoinMethod } from '@/domain/groups/joinLink'
import type { JoinMethod } from '@/domain/groups/joinLink'
import { queryOf } from '@/platform/pages/address'

type Query = Readonly<Record<string, string | undefined>>

/** The content of a link into a group. */
export interface JoinLink {
  /** Undefined if the link names no group. */
  group: GroupQuery | undefined
  /** `scan` if the link has no method or an unknown one. */
  joinMethod: JoinMethod
  /**
   * Query for a card that was shared from the group. After joining, the group's chat opens it. Empty without a card.
   */
  card: Partial<Record<(typeof cardFields)[number], string>>
}

const cardFields = ['supply_card_id', 'supply_card_type', 'supply_card_title', 'supply_card_snapshot'] as const

export function readJoinLink(query: Query): JoinLink {
  const values = query.q?.includes('?') ? readScannedCode(query) : query
  const method = values.join_method || values.joinMethod
  // `pickAll` also reads the names in camelCase.
  const cardEntries = cardFields.map(name => [name, firstNonEmptyText(...pickAll(values, name))])
  const card: JoinLink['card'] = Object.fromEntries(cardEntries.filter(([, text]) => text))
  const hasCard = card.supply_card_id || readSnapshot(card.supply_card_snapshot ?? '')
  return {
    group: readGroupQuery(values),
    joinMethod: isJoinMethod(method) ? method : 'scan',
    card: hasCard ? card : {},
  }
}

/** The group in a query, by id or by public number. */
export function readGroupQuery({ groupId, groupNumber, group_number }: Query): GroupQuery | undefined {
  const id = Number.parseInt(groupId ?? '', 10)
  if (id > 0) return { group_id: id }
  const number = groupNumber || group_number
  return number ? { group_number: number } : undefined
}

/** After a scan, `q` contains the whole URL of the QR code. The values in its query override the others. */
function readScannedCode({ q = '', ...otherValues }: Query): Query {
  // `queryOf` doesn't decode a plus sign, which stands for a space.
  const scannedValues = queryOf(q.replaceAll('+', ' '))
  return { ...otherValues, ...scannedValues }
}
