import type { Id } from '@/api/parameters'
import {
  forwardGroupSupplyV2Batch,
  forwardGroupSupplyV2BatchModified,
  publishGroupSupply,
  publishGroupSupplyV2,
} from '@/api/supply'
import type { SupplyCardContent, SupplyCardForward } from '@/api/supply'
import { fetchOwnMessages } from '@/domain/messages/ownMessages'
import { delay } from '@/platform/userSwitch'
import { createIdempotentCall } from '@/session/createIdempotentCall'
import {
  buildCopyContent,
  buildForwardBody,
  buildPublishBody,
  getChangedContent,
  getGoodsName,
  matchesBody,
} from './bodies'
import { readCard } from './card'
import type { SupplyCard } from './card'
import { toForm } from './form'
import type { CardForm } from './form'
import { readForwardOutcome } from './forwardOutcome'
import type { ForwardOutcome } from './forwardOutcome'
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
const describeNewCard = ({ body, goods }: NewCard) =>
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
    for (const { card_id, card_payload, groups } of await fetchOwnCards(card.body.card_type)) {
      const newGroups = groups.filter(group => hasNewEntry([group], isNew))
      const group = newGroups.find(({ group_id }) => sheetId || String(group_id) === String(card.body.group_id))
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

/**
 * A copy into several groups. `hasContent`: the request contains the copy's content. Otherwise the server copies the
 * card's own.
 */
interface Copy extends NewCard {
  forward: SupplyCardForward
  hasContent: boolean
  sheetId: string
}

/** Milliseconds before checking again. The server may still be copying into the remaining groups. */
const COPY_DELAY = 2000

const copyCall = createIdempotentCall('card_copy', {
  async send({ forward, hasContent }: Copy, idempotencyKey) {
    const forwardCard = hasContent ? forwardGroupSupplyV2BatchModified : forwardGroupSupplyV2Batch
    const { data } = await forwardCard(forward, idempotencyKey)
    return { ...readForwardOutcome(data, forward.group_ids), requestedIds: forward.group_ids }
  },
  existingIds: async ({ forward }) =>
    (await Promise.all(forward.group_ids.map(fetchOwnMessages))).flat().map(({ log_id }) => log_id),
  async find({ forward: { group_ids: requestedIds }, ...card }, isNew) {
    const hasCopy = async (groupId: Id) =>
      (await fetchOwnMessages(groupId)).some(
        message => isNew(message.log_id) && matchesNewCard(readCard(message), card),
      )
    const findGroupsWithCopy = async () => {
      const results = await Promise.all(requestedIds.map(hasCopy))
      return requestedIds.filter((_, index) => results[index])
    }
    let succeeded = await findGroupsWithCopy()
    if (succeeded.length && succeeded.length < requestedIds.length) {
      await delay(COPY_DELAY)
      succeeded = await findGroupsWithCopy()
    }
    if (!succeeded.length) return undefined
    const missingIds = requestedIds.filter(id => !succeeded.includes(id))
    return { succeeded, failed: missingIds.map(groupId => ({ groupId, reason: '转发失败' })), requestedIds }
  },
  scope: ({ forward }) => forward.card_id,
  fingerprint: ({ forward, body, goods }) => ({ goods, ...body, group_ids: forward.group_ids }),
  mayArriveTwice: true,
  // Not `false`: an equal copy from another list counts as the same.
  continuesPrevious: ({ sheetId }, previous) => sheetId === previous.sheetId || undefined,
  resultPage: '群聊',
  askBeforeRepeating: card => `把${describeNewCard(card)}转发到${card.forward.group_ids.length}个群聊`,
})

/**
 * Whether the user's own card was never edited in any group, so that all entries are equal. False when that is unknown.
 */
const isSameEverywhere = async ({ kind, cardId }: SupplyCard) =>
  (await fetchOwnCards(kind).catch(() => []))
    .find(({ card_id }) => String(card_id) === String(cardId))
    ?.groups.every(({ entries }) => entries.every(({ edited_at }) => !edited_at)) === true

/**
 * Content for the copies; undefined when the server can copy the card unchanged. For an own card the server doesn't
 * know which group's entry was copied, so the content is needed if the entries may differ.
 */
export async function getCopyContent(card: SupplyCard, isOwner: boolean, before: CardForm, after: CardForm) {
  const isChanged = Object.keys(getChangedContent(card.kind, before, after)).length > 0
  return isChanged || (isOwner && !(await isSameEverywhere(card))) ? buildCopyContent(card, before, after) : undefined
}

interface CopySource {
  card: Pick<SupplyCard, 'cardId' | 'entryId'>
  kind: AnyKind
  isOwner: boolean
  form: CardForm
  content?: Partial<SupplyCardContent>
  /** Identifies the opened list of groups. A retry from there goes on with the previous attempt. */
  sheetId: string
}

/** Copies a card into groups. Returns the result for each group. */
export async function copyToGroups(
  groupIds: readonly Id[],
  { card, kind, isOwner, form, content, sheetId }: CopySource,
): Promise<ForwardOutcome> {
  // The new card's own group id is empty, because `forward` names the groups.
  const send = (ids: readonly Id[]) =>
    copyCall.run({
      ...toNewCard(kind, form, ''),
      forward: buildForwardBody({ card, groupIds: ids, isOwner, days: form.days, content }),
      hasContent: content !== undefined,
      sheetId,
    })
  const { requestedIds, succeeded, failed } = await send(groupIds)
  // After a lost reply, this can be the result of an earlier attempt with fewer groups. The others are still missing.
  const missingIds = groupIds.filter(id => !requestedIds.includes(id))
  if (!missingIds.length) return { succeeded, failed }
  const missingResult = await send(missingIds)
  return { succeeded: [...succeeded, ...missingResult.succeeded], failed: [...failed, ...missingResult.failed] }
}

/** Call this while the user selects the groups, so that a copy can be found after a lost reply. */
export const prepareCopy = (group_ids: readonly Id[]) =>
  copyCall.fetchExistingIds({ forward: { group_ids: [...group_ids] } })

export const isCopying = (cardId: Id) => copyCall.isRunning(cardId)
