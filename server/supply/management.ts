/*
 * Lets users list, close and edit the cards they have published. A card can have several entries,
 * in one group or in many, and each has its own state, quotes and contacts. The list route turns
 * each card and its entries into one record, then filters the records, going back to the stored
 * entries for what a record lacks. Both batch routes check the whole selection first and only then
 * change entries one by one.
 */
import type { ManagedCardRecord, ManagedEntryRecord, ManagementReply, QuoteConflict } from '@/api/supply'
import { findWritableGroup } from '../groups'
import { createRoutes, paged, refuse, reply, toTrimmedText } from '../routes'
import type { Call, JsonObject } from '../routes'
import { groupRecord } from '../world/records'
import { cardPayload, isActive, supply } from '../world/supply'
import type { Card, Entry } from '../world/supply'
import { editEntry, closeEntry, toConflict, matchesText, findOwnEntry, publishEntry } from './cards'
import { readContent, readDays } from './content'

/** The user's own cards in all groups. */
export const routes = createRoutes()

/**
 * The order matters: a closed entry stays closed after its time has run out, and an edited one
 * becomes expired. An entry ends at the very second of `expires_at`.
 */
function statusOf({ isClosed, expires_at, edited_at }: Entry, now: number): ManagedEntryRecord['entry_status'] {
  if (isClosed) return 'closed'
  if (expires_at <= now) return 'expired'
  return edited_at ? 'edited' : 'active'
}

/**
 * A card with all of its entries, and the content of the one that was published or edited last. Closed and expired ones
 * only count if no other is left.
 */
function managedCard({ world, user }: Call, card: Card): ManagedCardRecord {
  const now = world.now()
  const entries = supply.of(world).entries.filter(entry => entry.card === card)
  const activeEntries = entries.filter(entry => isActive(entry, now))
  const shownEntries = activeEntries.length ? activeEntries : entries
  // Takes the time of the edit if there is one: an entry sent at 100 and edited at 300 comes after
  // one sent at 200. The card must have at least one entry, or there is no content to show.
  const latestEntry = shownEntries
    .toSorted((one, other) => (one.edited_at ?? one.sent_at) - (other.edited_at ?? other.sent_at))
    .at(-1)!
  // While an entry is active, quotes on ended ones don't count. Without quotes, the length 0
  // spreads to nothing below, so the record has no price range instead of an infinite one.
  const prices = shownEntries.flatMap(({ quotes }) => quotes).map(({ price }) => Number(price))
  // One closed entry is enough to call an ended card closed, even if its others expired.
  const endedStatus = entries.some(({ isClosed }) => isClosed) ? 'closed' : 'expired'
  // The set counts a user who made contact through several entries once.
  const countContacts = (cardEntries: Entry[]) => new Set(cardEntries.flatMap(({ contacts }) => [...contacts])).size
  return {
    card_id: card.card_id,
    card_type: card.kind,
    display_status: activeEntries.length ? 'effective' : endedStatus,
    card_payload: cardPayload(latestEntry),
    ...(prices.length && { quote_price_range: { min: String(Math.min(...prices)), max: String(Math.max(...prices)) } }),
    contact_user_count: countContacts(entries),
    effective_contact_user_count: countContacts(activeEntries),
    groups: [...new Set(entries.map(({ group_id }) => group_id))].flatMap(group_id => {
      const group = world.groups.get(group_id)
      // Entries of a group that no longer exists are left out here, but still count in the totals
      // above.
      if (!group) return []
      const { group_name, group_avatar, group_avatar_members } = groupRecord(world, group, user.uid)
      return {
        group_id,
        group_name,
        group_avatar,
        group_avatar_members,
        entries: entries
          .filter(entry => entry.group_id === group_id)
          .map(entry => ({
            entry_id: entry.entry_id,
            entry_revision: entry.revision,
            entry_status: statusOf(entry, now),
            sent_at: entry.sent_at,
            ...(entry.edited_at && { edited_at: entry.edited_at }),
            quote_count: entry.quotes.length,
            contact_user_count: entry.contacts.size,
          })),
      }
    }),
  }
}

routes.get<ManagementReply>('chat/group/supply/v2/user/management/list', call => {
  const { world, user, query } = call
  const now = world.now()
  const { cards, entries } = supply.of(world)
  const ownCards = cards
    .filter(({ uid, kind }) => uid === user.uid && (query.type === 'all' || kind === query.type))
    .map(card => managedCard(call, card))
  // Records carry neither quotes nor expiry times, so the filters look up the stored entries by
  // the card's id.
  const entriesOf = ({ card_id }: ManagedCardRecord) => entries.filter(({ card }) => card.card_id === card_id)
  /** For cards with an entry that `matches`, which gets the days in seconds. If `days` is `all`, every card passes. */
  const createTimeFilter =
    (days: string | undefined, matches: (entry: Entry, seconds: number) => boolean) => (record: ManagedCardRecord) =>
      !Number(days) || entriesOf(record).some(entry => matches(entry, Number(days) * 86_400))
  const searchText = toTrimmedText(query.keyword).toLowerCase()
  const hasResponses = (record: ManagedCardRecord) =>
    record.contact_user_count > 0 || entriesOf(record).some(({ quotes }) => quotes.length)
  // The filter has one word, `effective`, for both active and edited entries. Closed and expired
  // are compared as they are.
  const hasStatus = ({ entry_status }: ManagedEntryRecord) => {
    const isEffective = entry_status === 'active' || entry_status === 'edited'
    return query.status === (isEffective ? 'effective' : entry_status)
  }
  // Uses the time of sending only, so an edit doesn't move a card up the list.
  const getLatestTime = (record: ManagedCardRecord) => Math.max(...entriesOf(record).map(({ sent_at }) => sent_at))

  // One matching entry is enough. A card that is active in one group and closed in another
  // therefore appears under both `effective` and `closed`, though its `display_status` is
  // `effective`.
  const matchingCards = ownCards
    .filter(({ groups }) => query.status === 'all' || groups.some(group => group.entries.some(hasStatus)))
    .filter(record => query.behavior === 'all' || hasResponses(record) === (query.behavior === 'has'))
    .filter(createTimeFilter(query.sent_within_days, ({ sent_at }, seconds) => sent_at > now - seconds))
    .filter(
      createTimeFilter(
        query.expire_within_days,
        (entry, seconds) => isActive(entry, now) && entry.expires_at < now + seconds,
      ),
    )
    .filter(record => !searchText || entriesOf(record).some(entry => matchesText(entry, searchText)))
    .sort((one, other) => getLatestTime(other) - getLatestTime(one))
  // The overview covers the cards of the chosen type before the other filters apply, so searching
  // doesn't change its numbers. A user who contacted two cards counts twice in
  // `consultant_user_count`.
  const effectiveCards = ownCards.filter(({ display_status }) => display_status === 'effective')
  return {
    overview: {
      effective_card_count: effectiveCards.length,
      invalid_card_count: ownCards.length - effectiveCards.length,
      quote_count: ownCards.flatMap(entriesOf).reduce((sum, { quotes }) => sum + quotes.length, 0),
      consultant_user_count: ownCards.reduce((sum, { contact_user_count }) => sum + contact_user_count, 0),
    },
    ...paged(matchingCards, query),
  }
})

/** The selected entries. Refuses if one has changed since the user loaded it. */
function getSelectedEntries(call: Call) {
  // Anything but a list counts as an empty selection, which is refused.
  const requestedEntries: JsonObject[] = Array.isArray(call.body.entries) ? call.body.entries : []
  if (!requestedEntries.length) refuse('请选择群聊消息')
  // Goes through all entries before the caller gets any, so a single outdated revision stops the
  // batch while nothing has changed yet.
  return requestedEntries.map(one => {
    const entry = findOwnEntry(call, one)
    if (entry.revision !== Number(one.entry_revision)) refuse('群聊消息版本已更新，请刷新后重试')
    return entry
  })
}

routes.post('chat/group/supply/v2/manage/close/batch', call => {
  for (const entry of getSelectedEntries(call)) closeEntry(call, entry)
  return reply('关闭成功')
})

/**
 * Changes the selected entries. `quote_conflict_mode` is for those that have quotes: `close` only closes them, `repost`
 * also publishes the changed card again. Without it, they are returned as `conflicts` and nothing changes.
 */
routes.post<{ conflicts?: QuoteConflict[] }>('chat/group/supply/v2/manage/edit/batch', call => {
  const { world, body } = call
  const selectedEntries = getSelectedEntries(call)
  const quotedEntries = selectedEntries.filter(({ quotes }) => quotes.length)
  const isOnlyClosed = (entry: Entry) => body.quote_conflict_mode === 'close' && quotedEntries.includes(entry)
  // Removed and muted members may only close entries. `findWritableGroup` refuses them before any entry changes.
  for (const entry of selectedEntries) if (!isOnlyClosed(entry)) findWritableGroup(call, entry)
  if (quotedEntries.length && !body.quote_conflict_mode) return { conflicts: quotedEntries.map(toConflict) }
  for (const entry of selectedEntries) {
    // Entries without quotes are edited in place, whatever the mode is.
    if (!quotedEntries.includes(entry)) {
      editEntry(call, entry, body)
      continue
    }
    closeEntry(call, entry)
    if (body.quote_conflict_mode !== 'repost') continue
    // Fields that the request lacks keep the values of the closed entry.
    const content = readContent(entry.card.kind, body, entry.content)
    entry.card.content = content
    // The new entry belongs to the same card. If the request names no permitted number of days,
    // the old one stays: with 10 requested, an entry of 7 days is published for 7 again.
    publishEntry(call, world.groups.get(entry.group_id)!, entry.card, content, readDays(body, entry.valid_days))
  }
  return {}
})
