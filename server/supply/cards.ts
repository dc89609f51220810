/*
 * Handles the life of supply cards in groups, from publishing through edits, contacts and
 * forwarding to closing, and lists those still active. A card is what a person offers or seeks; an
 * entry is its appearance in one group, tied to one chat message. Routes find the entry, check the
 * user's rights and then call a function that changes the shared state and sends the result to the
 * group. `publishEntry` adds entries, and edits and closings pass through `sendCardUpdate`.
 * Several of these steps are exported, so that other modules can apply the same checks and
 * updates.
 */
import { isDeepStrictEqual } from 'node:util'
import type {
  ForwardReply,
  GroupSupplyStats,
  QuoteConflict,
  SupplyCardChange,
  SupplyCardPayload,
  SupplyCardType,
} from '@/api/supply'
import { findJoinedGroup, findWritableGroup } from '../groups'
import { createRoutes, paged, refuse, toTrimmedText } from '../routes'
import type { UserContext, Call, JsonObject } from '../routes'
import { sendMessage } from '../sendMessage'
import type { SendContext } from '../sendMessage'
import type { World } from '../world'
import { cardKinds } from '../world/cardKinds'
import type { Message } from '../world/chats'
import type { Group } from '../world/groups'
import { personRecord } from '../world/records'
import {
  cardPayload,
  cardPayloadWithPublisher,
  isActive,
  updateCardMessage,
  countTodaysCards,
  supply,
} from '../world/supply'
import type { Card, CardContent, Entry } from '../world/supply'
import { readModel, readContent, readDays, readKind } from './content'

export const routes = createRoutes()

/**
 * What publishing needs from a call. Since it has no body, functions that take it receive the
 * request's fields separately.
 */
export type SupplyContext = Pick<Call, 'world' | 'user' | 'send'>

/**
 * The same shape answers the request and goes out to the members, so both describe the entry at
 * the same revision.
 */
const toCardChange = (entry: Entry): SupplyCardChange => ({
  group_id: entry.group_id,
  log_id: entry.message.log_id,
  card: cardPayload(entry),
})

/** Updates the entry in all open chats. */
export function sendCardUpdate({ world, send }: SendContext, entry: Entry) {
  // Raised before the message and the payload are built from the entry, so both carry the new
  // revision.
  entry.revision += 1
  updateCardMessage(entry)
  const data = toCardChange(entry)
  // A group that no longer exists has no members to notify, and the caller still gets its result.
  for (const uid of world.groups.get(entry.group_id)?.members.keys() ?? [])
    send(uid, { type: 'supply_card_v2_update', data })
  return data
}

/**
 * Counts at the moment of the call, so it has to run after the entries have changed.
 */
function sendStats({ world, send }: SendContext, { profile: { group_id }, members }: Group) {
  const data = { group_id, ...countTodaysCards(world, group_id) }
  for (const uid of members.keys()) send(uid, { type: 'supply_stats', data })
}

/** Publishes a card in a group, as a message. */
export function publishEntry(
  { world, user, send }: SupplyContext,
  group: Group,
  card: Card,
  content: CardContent,
  valid_days: number,
) {
  const { group_id } = group.profile
  const { entries } = supply.of(world)
  const sent_at = world.now()
  // The message contains the card's payload, and the entry refers to the message. A draft without
  // the message breaks this circle. The id is the length of the list plus one, so entries have to
  // stay in the list after they end; 7 days of validity add 604,800 seconds.
  const draft = {
    entry_id: entries.length + 1,
    card,
    group_id,
    uid: user.uid,
    content,
    revision: 1,
    isClosed: false,
    valid_days,
    sent_at,
    expires_at: sent_at + valid_days * 86_400,
    quotes: [],
    contacts: new Set<number>(),
  }
  const message = sendMessage({ world, send }, 'group_chat', group, {
    uid: user.uid,
    msn: JSON.stringify(cardPayload(draft)),
    msn_type: cardKinds[card.kind].messageType,
  })
  const entry: Entry = { ...draft, message }
  // Added after the message was sent: if sending throws, no entry is left behind. The numbers
  // below then include it.
  entries.push(entry)
  sendStats({ world, send }, group)
  return entry
}

/**
 * Ids follow the length of the list, so cards must not be taken out of it. The card shares its
 * content object with its entry until an edit gives both a new one.
 */
export function createCard({ world, user }: UserContext, kind: SupplyCardType, content: CardContent) {
  const { cards } = supply.of(world)
  const card = { card_id: cards.length + 1, kind, uid: user.uid, content }
  cards.push(card)
  return card
}

/**
 * Everything that can refuse the request is done before the card is created, so a refusal leaves
 * the lists unchanged.
 */
export function publishCard(context: SupplyContext, body: JsonObject) {
  const kind = readKind(body)
  const group = findWritableGroup(context, body)
  const model = readModel(context.world, kind, body)
  const content = readContent(kind, body, model)
  return publishEntry(context, group, createCard(context, kind, content), content, readDays(body))
}

routes.post<{ card_id: number } & SupplyCardChange>('chat/group/supply/v2/publish', call => {
  const entry = publishCard(call, call.body)
  return { card_id: entry.card.card_id, ...toCardChange(entry) }
})

/**
 * A missing or malformed id becomes NaN, matches no entry and is refused.
 */
const findEntry = (world: World, entry_id: unknown) =>
  supply.of(world).entries.find(entry => entry.entry_id === Number(entry_id)) ?? refuse('卡片不存在')

/** The entry in the request. Refuses users outside its group, except the owner. */
export function findReadableEntry(call: UserContext, { entry_id }: JsonObject) {
  const entry = findEntry(call.world, entry_id)
  if (entry.card.uid !== call.user.uid) findJoinedGroup(call, entry)
  return entry
}

/**
 * Compares with the owner of the card, who may not be the user who forwarded it into this group.
 * Ended entries are refused, so an edit can't extend one that has expired.
 */
export function findOwnEntry({ world, user }: UserContext, { entry_id }: JsonObject) {
  const entry = findEntry(world, entry_id)
  if (entry.card.uid !== user.uid) refuse('只能操作自己发布的卡片')
  if (!isActive(entry, world.now())) refuse('卡片已关闭或已失效')
  return entry
}

export function closeEntry(context: SendContext, entry: Entry) {
  // Set before the update is sent, so that the payload already shows the card as closed.
  entry.isClosed = true
  return sendCardUpdate(context, entry)
}

/** Whether a message contains an active card with quotes. Such a message can't be withdrawn. */
export const hasCardWithPriceQuotes = (world: World, log_id: number) =>
  supply
    .of(world)
    .entries.some(entry => entry.message.log_id === log_id && entry.quotes.length && isActive(entry, world.now()))

/** Closes the cards of deleted messages, and updates today's numbers. */
export function closeEntriesOfMessages(context: SendContext, group: Group, isRemoved: (message: Message) => boolean) {
  // The result is a separate list, so the loop can change entries freely. Entries already marked
  // are skipped, and a second call for the same messages does nothing.
  const removedEntries = supply
    .of(context.world)
    .entries.filter(entry => entry.group_id === group.profile.group_id && !entry.isRemoved && isRemoved(entry.message))
  for (const entry of removedEntries) {
    entry.isRemoved = true
    // Ended entries are marked as well, but get no new revision or update. The group's numbers go
    // out once for the whole batch, not once per card.
    if (isActive(entry, context.world.now())) closeEntry(context, entry)
  }
  if (removedEntries.length) sendStats(context, group)
}

/** Changes only the fields in the request. A new validity starts now. */
export function editEntry(context: SendContext, entry: Entry, body: JsonObject) {
  const { world } = context
  // Builds on the content of this entry and makes the result the card's newest. Entries of the
  // same card in other groups keep theirs.
  entry.content = entry.card.content = readContent(entry.card.kind, body, entry.content)
  entry.edited_at = world.now()
  // A number that isn't offered keeps the former length, but the period still starts again.
  if (body.valid_days !== undefined) {
    entry.valid_days = readDays(body, entry.valid_days)
    entry.expires_at = world.now() + entry.valid_days * 86_400
  }
  return sendCardUpdate(context, entry)
}

export const toConflict = ({ entry_id, group_id, quotes }: Entry): QuoteConflict => ({
  entry_id,
  group_id,
  quote_count: quotes.length,
})

/** If the card has quotes, returns the conflict. The user can then only close it, with `quote_conflict_mode`. */
routes.post<SupplyCardChange | { quoted_entry_ids: number[]; conflicts: QuoteConflict[] }>(
  'chat/group/supply/v2/edit',
  call => {
    const entry = findOwnEntry(call, call.body)
    // Closing comes before the check of the group, so owners who were muted or removed can still
    // end their card. To edit it or to learn about the conflict, they must be allowed to write.
    if (entry.quotes.length && call.body.quote_conflict_mode === 'close') return closeEntry(call, entry)
    findWritableGroup(call, entry) // refuses removed and muted members
    if (!entry.quotes.length) return editEntry(call, entry, call.body)
    return { quoted_entry_ids: [entry.entry_id], conflicts: [toConflict(entry)] }
  },
)

routes.post<SupplyCardChange>('chat/group/supply/v2/close', call => closeEntry(call, findOwnEntry(call, call.body)))

routes.post<{ creator_uid: number }>('chat/group/supply/v2/contact', call => {
  const entry = findReadableEntry(call, call.body)
  if (!isActive(entry, call.world.now())) refuse('卡片已关闭或已失效')
  // The set counts each user once, however often they ask.
  entry.contacts.add(call.user.uid)
  return { creator_uid: entry.card.uid }
})

/** Forwards a card to other groups. A changed copy becomes a new card of the user who forwards it. */
function forward(call: Call, isModified: boolean): ForwardReply {
  const { world, body } = call
  const card = supply.of(world).cards.find(({ card_id }) => card_id === Number(body.card_id)) ?? refuse('卡片不存在')
  const isOwner = card.uid === call.user.uid
  // Other users have to say where they saw the card, because their right to forward it comes from
  // an entry they can read. For the owner, the latest entry serves as the source.
  if (!isOwner && !body.source_entry_id) refuse('缺少来源卡片')
  const source = body.source_entry_id
    ? findReadableEntry(call, { entry_id: body.source_entry_id })
    : supply.of(world).entries.findLast(entry => entry.card === card)!
  if (source.card !== card) refuse('卡片不存在')
  // An owner can forward an ended card, which starts it anew in the chosen groups.
  if (!isOwner && !isActive(source, world.now())) refuse('卡片已关闭或已失效')
  const content = isModified ? readContent(card.kind, body, source.content) : source.content
  // An owner who has edited nothing forwards the original. Cards of the seed data lack some empty fields, which
  // `readContent` adds.
  const isOriginal = isOwner && isDeepStrictEqual(content, readContent(card.kind, {}, card.content))
  // A changed copy by another user becomes their own card in any case. For the owner it depends on
  // the content: a new price makes a new card, while sending the form back unchanged adds entries
  // to the existing one.
  const needsNewCard = isModified && !isOriginal
  let forwardedCard = card
  const result: Required<ForwardReply> = { success_group_ids: [], failed: [] }
  for (const group_id of (Array.isArray(body.group_ids) ? body.group_ids : []).map(Number)) {
    try {
      const group = findWritableGroup(call, { group_id })
      // Created for the first group that accepts it and then reused. When groups 2 and 6 accept,
      // both entries belong to one new card; when no group does, none is created.
      if (needsNewCard && forwardedCard === card) forwardedCard = createCard(call, card.kind, content)
      publishEntry(call, group, forwardedCard, content, readDays(body, source.valid_days))
      result.success_group_ids.push(group_id)
    } catch (error) {
      // One refused group doesn't stop the others. The message of the error is what the user reads
      // as the reason.
      result.failed.push({ group_id, reason: (error as Error).message })
    }
  }
  return result
}

routes.post<ForwardReply>('chat/group/supply/v2/forward/batch', call => forward(call, false))
routes.post<ForwardReply>('chat/group/supply/v2/forward/batch/modified', call => forward(call, true))

/**
 * `searchText` has to be in lower case already. The author's name counts just where the caller
 * passes it.
 */
export const matchesText = ({ card, content }: Entry, searchText: string, author = '') =>
  `${cardKinds[card.kind].name} ${content.category} ${content.model} ${content.description} ${author}`
    .toLowerCase()
    .includes(searchText)

routes.get<{ list: SupplyCardPayload[]; total: number; has_more: boolean }>('chat/group/supply/v2/list', call => {
  const { world, user, query } = call
  findJoinedGroup(call, query) // refuses users who aren't members
  const searchText = toTrimmedText(query.keyword).toLowerCase()
  // The filters copy the list, so sorting doesn't disturb the shared one, whose order `findLast`
  // relies on. Without `all` or a known kind as the type, nothing matches.
  const entries = supply
    .of(world)
    .entries.filter(entry => entry.group_id === Number(query.group_id) && isActive(entry, world.now()))
    .filter(({ card }) => query.type === 'all' || card.kind === query.type)
    .filter(entry => !searchText || matchesText(entry, searchText, world.people.get(entry.card.uid)!.nickname))
    .sort((one, other) => other.sent_at - one.sent_at)
  const { list, count } = paged(entries, query)
  // Payloads and user records are built for the current page alone. `has_more` compares the end of
  // the page with the total: page 1 of 20 out of 20 gives 20 < 20, so there is no second page.
  return {
    list: list.map(entry => {
      const card_payload = { ...cardPayload(entry), user: personRecord(world, user.uid, entry.card.uid) }
      const { card_id, entry_id, entry_revision, sent_at, quote_count } = card_payload
      const has_quoted = entry.quotes.some(({ uid }) => uid === user.uid) ? 1 : 0
      return {
        card_id,
        entry_id,
        entry_revision,
        sent_at,
        quote_count,
        group_id: entry.group_id,
        log_id: entry.message.log_id,
        has_quoted,
        card_payload,
      }
    }),
    total: count,
    has_more: (Number(query.page) || 1) * (Number(query.limit) || 20) < count,
  }
})

/** The number of purchases is called `demand` here. */
routes.get<Omit<GroupSupplyStats, 'purchase'>>('chat/group/supply/stats', call => {
  findJoinedGroup(call, call.query) // refuses users who aren't members
  return countTodaysCards(call.world, Number(call.query.group_id))
})

routes.get<{
  card: { id: number }
  entry: { id: number; version: number; status?: string }
  card_payload: SupplyCardPayload
}>('chat/group/supply/v2/entry/detail', call => {
  // Ended entries can be read as well, and the owner can read them from outside the group. The
  // version is the revision that `sendCardUpdate` raises.
  const entry = findReadableEntry(call, call.query)
  const card_payload = {
    ...cardPayloadWithPublisher(call.world, entry),
    group_id: entry.group_id,
    log_id: entry.message.log_id,
  }
  return {
    card: { id: entry.card.card_id },
    entry: { id: entry.entry_id, version: entry.revision, status: card_payload.entry_status },
    card_payload,
  }
})
