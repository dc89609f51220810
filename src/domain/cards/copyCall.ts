import type { Id } from '@/api/parameters'
import { forwardGroupSupplyV2Batch, forwardGroupSupplyV2BatchModified } from '@/api/supply'
import type { SupplyCardContent, SupplyCardForward } from '@/api/supply'
import { fetchOwnMessages } from '@/domain/messages/ownMessages'
import { delay } from '@/platform/userSwitch'
import { createIdempotentCall } from '@/session/createIdempotentCall'
import { buildCopyContent, buildForwardBody, getChangedContent } from './bodies'
import { readCard } from './card'
import type { SupplyCard } from './card'
import type { CardForm } from './form'
import { readForwardOutcome } from './forwardOutcome'
import type { ForwardOutcome } from './forwardOutcome'
import type { AnyKind } from './kinds'
import { fetchOwnCards } from './ownCards'
import { describeNewCard, matchesNewCard, toNewCard } from './publicationCall'
import type { NewCard } from './publicationCall'

/** A copy into several groups. */
interface Copy extends NewCard {
  /** The request's body. */
  forward: SupplyCardForward
  /** The request contains the copy's content. Otherwise the server copies the card's own. */
  hasContent: boolean
  /** See `CopySource`. */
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
    const hasCopy = async (groupId: Id) => {
      const messages = await fetchOwnMessages(groupId)
      return messages.some(message => isNew(message.log_id) && matchesNewCard(readCard(message), card))
    }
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
async function isSameEverywhere({ kind, cardId }: SupplyCard) {
  const ownCards = await fetchOwnCards(kind).catch(() => [])
  const ownCard = ownCards.find(({ card_id }) => String(card_id) === String(cardId))
  const entries = ownCard?.groups.flatMap(group => group.entries)
  return entries !== undefined && entries.every(({ edited_at }) => !edited_at)
}

/**
 * Content for the copies; undefined when the server can copy the card unchanged. For an own card the server doesn't
 * know which group's entry was copied, so the content is needed if the entries may differ.
 */
export async function getCopyContent(card: SupplyCard, isOwner: boolean, before: CardForm, after: CardForm) {
  const isChanged = Object.keys(getChangedContent(card.kind, before, after)).length > 0
  const needsContent = isChanged || (isOwner && !(await isSameEverywhere(card)))
  return needsContent ? buildCopyContent(card, before, after) : undefined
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
