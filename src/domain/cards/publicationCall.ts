import type { Id } from '@/api/parameters'
import { publishGroupSupply, publishGroupSupplyV2 } from '@/api/supply'
import { createIdempotentCall } from '@/session/createIdempotentCall'
import { buildPublishBody, getGoodsName, matchesBody } from './bodies'
import { readCard } from './card'
import type { SupplyCard } from './card'
import { toForm } from './form'
import type { CardForm } from './form'
import { kinds } from './kinds'
import type { AnyKind, CardKind } from './kinds'
import { fetchOwnCards, fetchOwnEntryIds, hasNewEntry } from './ownCards'

/** A card to publish. `goods` is the name of the goods, because some bodies only have their ids. */
export interface NewCard<Kind extends AnyKind = AnyKind> {
  body: ReturnType<typeof buildPublishBody<Kind>>
  goods: string
}

export const toNewCard = <Kind extends AnyKind>(kind: Kind, form: CardForm, groupId: Id): NewCard<Kind> => ({
  body: buildPublishBody(kind, form, groupId),
  goods: getGoodsName(form),
})

/** Whether a card on the server is the one that was published. */
export const matchesNewCard = (card: SupplyCard, { body, goods }: NewCard) =>
  card.kind === body.card_type &&
  getGoodsName(toForm(card)).toLowerCase() === goods.toLowerCase() &&
  matchesBody(card, body)

interface Publication extends NewCard<CardKind> {
  /** Publishes the copy of a legacy card, which is a legacy card as well. */
  isLegacy?: boolean
  /**
   * For a card that is copied into more groups afterwards: identifies the opened list of groups. A retry may begin with
   * another group, and is still the same request.
   */
  sheetId?: string
}

/** 询价“H100”, 商品“RTX 4090，¥17200” */
export const describeNewCard = ({ body, goods }: NewCard) =>
  `${kinds[body.card_type].name}“${goods}${body.price ? `，¥${String(body.price)}` : ''}”`

/** Publishes a new card in a group. `cardId` is empty when the server doesn't return it. */
export const publicationCall = createIdempotentCall('card', {
  async send({ body, isLegacy }: Publication, idempotencyKey): Promise<{ cardId: Id; groupId: Id }> {
    if (isLegacy) {
      const { card_type, ...card } = body
      await publishGroupSupply({ ...card, post_type: card_type })
      return { cardId: '', groupId: body.group_id }
    }
    const { data } = await publishGroupSupplyV2(body, idempotencyKey)
    const { cardId, groupId, payload } = readCard({ data })
    // With a `card_id` of 0, only `id` has the card's id.
    return { cardId: cardId || (payload.id as Id | undefined) || '', groupId: groupId || body.group_id }
  },
  existingIds: ({ body }) => fetchOwnEntryIds(body.card_type),
  async find({ sheetId, ...card }, isNew) {
    // With a `sheetId`, the earlier attempt may have published the card in any group.
    const isRequestedGroup = (id: Id) => Boolean(sheetId) || String(id) === String(card.body.group_id)
    for (const { card_id, card_payload, groups } of await fetchOwnCards(card.body.card_type)) {
      const newGroups = groups.filter(group => hasNewEntry([group], isNew))
      const group = newGroups.find(({ group_id }) => isRequestedGroup(group_id))
      if (group && matchesNewCard(readCard(card_payload), card)) return { cardId: card_id, groupId: group.group_id }
    }
  },
  // Cards for other goods don't wait for this one, and need no question.
  scope: ({ body, goods, sheetId }) => `${sheetId ? '' : body.group_id} ${body.card_type} ${goods}`,
  fingerprint: ({ body, goods, sheetId }) => ({ goods, ...body, ...(sheetId && { group_id: '' }) }),
  mayArriveTwice: ({ isLegacy }) => !isLegacy, // legacy cards have no key
  continuesPrevious: ({ sheetId }, previous) => (sheetId === undefined ? undefined : sheetId === previous.sheetId),
  resultPage: '发布管理',
  askBeforeRepeating: card => `发布${describeNewCard(card)}`,
})
