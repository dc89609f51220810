import type { ManagedCardRecord, ManagedEntryRecord, ManagementReply, QuoteConflict } from '@/api/supply'
import { enterToSpeak } from '../groups'
import { createRoutes, paged, refuse, reply, textOf } from '../routes'
import type { Call, Fields } from '../routes'
import { groupRecord } from '../world/records'
import { cardPayload, isActive, supply } from '../world/supply'
import type { Card, Entry } from '../world/supply'
import { change, close, conflictOf, hasWords, ownEntry, put } from './cards'
import { readContent, readDays } from './content'

/** The user's own cards in all groups. */
export const routes = createRoutes()

function statusOf({ isClosed, expires_at, edited_at }: Entry, now: number): ManagedEntryRecord['entry_status'] {
  if (isClosed) return 'closed'
  if (expires_at <= now) return 'expired'
  return edited_at ? 'edited' : 'active'
}

function managedCard({ world, user }: Call, card: Card): ManagedCardRecord {
  const now = world.now()
  const entries = supply.of(world).entries.filter(entry => entry.card === card)
  const active = entries.filter(entry => isActive(entry, now))
  const shown = active.at(-1) ?? entries.at(-1)!
  const prices = (active.length ? active : entries).flatMap(({ quotes }) => quotes).map(({ price }) => Number(price))
  const ended = entries.some(({ isClosed }) => isClosed) ? 'closed' : 'expired'
  const contactsOf = (among: Entry[]) => new Set(among.flatMap(({ contacts }) => [...contacts])).size
  return {
    card_id: card.card_id,
    card_type: card.kind,
    display_status: active.length ? 'effective' : ended,
    card_payload: cardPayload({ ...shown, content: card.content }),
    ...prices.length && { quote_price_range: { min: String(Math.min(...prices)), max: String(Math.max(...prices)) } },
    contact_user_count: contactsOf(entries),
    effective_contact_user_count: contactsOf(active),
    groups: [...new Set(entries.map(({ group_id }) => group_id))].flatMap((group_id) => {
      const group = world.groups.get(group_id)
      if (!group) return []
      const { group_name, group_avatar, group_avatar_members } = groupRecord(world, group, user.uid)
      return {
        group_id,
        group_name,
        group_avatar,
        group_avatar_members,
        entries: entries.filter(entry => entry.group_id === group_id).map(entry => ({
          entry_id: entry.entry_id,
          entry_revision: entry.revision,
          entry_status: statusOf(entry, now),
          sent_at: entry.sent_at,
          ...entry.edited_at && { edited_at: entry.edited_at },
          quote_count: entry.quotes.length,
          contact_user_count: entry.contacts.size,
        })),
      }
    }),
  }
}

routes.get<ManagementReply>('chat/group/supply/v2/user/management/list', (call) => {
  const { world, user, query } = call
  const now = world.now()
  const { cards, entries } = supply.of(world)
  const own = cards.filter(({ uid, kind }) => uid === user.uid && (query.type === 'all' || kind === query.type)).map(card => managedCard(call, card))
  const entriesOf = ({ card_id }: ManagedCardRecord) => entries.filter(({ card }) => card.card_id === card_id)
  const within = (days: string | undefined, fits: (entry: Entry, seconds: number) => boolean) => (record: ManagedCardRecord) =>
    !Number(days) || entriesOf(record).some(entry => fits(entry, Number(days) * 86_400))
  const words = textOf(query.keyword).toLowerCase()
  const hasCompany = (record: ManagedCardRecord) => record.contact_user_count > 0 || entriesOf(record).some(({ quotes }) => quotes.length)

  const found = own
    .filter(({ groups }) => query.status === 'all' || groups.some(group => group.entries.some(({ entry_status }) =>
      (entry_status === 'active' || entry_status === 'edited' ? 'effective' : entry_status) === query.status)))
    .filter(record => query.behavior === 'all' || hasCompany(record) === (query.behavior === 'has'))
    .filter(within(query.sent_within_days, ({ sent_at }, seconds) => sent_at > now - seconds))
    .filter(within(query.expire_within_days, (entry, seconds) => isActive(entry, now) && entry.expires_at < now + seconds))
    .filter(record => !words || entriesOf(record).some(entry => hasWords(entry, words)))
    .sort((one, other) => Math.max(...entriesOf(other).map(({ sent_at }) => sent_at)) - Math.max(...entriesOf(one).map(({ sent_at }) => sent_at)))
  const effective = own.filter(({ display_status }) => display_status === 'effective')
  return {
    overview: {
      effective_card_count: effective.length,
      invalid_card_count: own.length - effective.length,
      quote_count: own.flatMap(entriesOf).reduce((sum, { quotes }) => sum + quotes.length, 0),
      consultant_user_count: own.reduce((sum, { contact_user_count }) => sum + contact_user_count, 0),
    },
    ...paged(found, query),
  }
})

/** The selected entries. Refuses if one has changed since the user loaded it. */
function chosenEntries(call: Call) {
  const chosen: Fields[] = Array.isArray(call.body.entries) ? call.body.entries : []
  if (!chosen.length) refuse('请选择群聊消息')
  return chosen.map((one) => {
    const entry = ownEntry(call, one)
    if (entry.revision !== Number(one.entry_revision)) refuse('群聊消息版本已更新，请刷新后重试')
    return entry
  })
}

routes.post('chat/group/supply/v2/manage/close/batch', (call) => {
  for (const entry of chosenEntries(call)) close(call, entry)
  return reply('关闭成功')
})

routes.post<{ conflicts?: QuoteConflict[] }>('chat/group/supply/v2/manage/edit/batch', (call) => {
  const { world, body } = call
  const chosen = chosenEntries(call)
  const quoted = chosen.filter(({ quotes }) => quotes.length)
  // Removed or muted members may only close entries. Checks all entries before changing any.
  for (const entry of chosen) if (body.quote_conflict_mode !== 'close' || !quoted.includes(entry)) enterToSpeak(call, entry)
  if (quoted.length && !body.quote_conflict_mode) return { conflicts: quoted.map(conflictOf) }
  for (const entry of chosen) {
    if (!quoted.includes(entry)) {
      change(call, entry, body)
      continue
    }
    close(call, entry)
    if (body.quote_conflict_mode !== 'repost') continue
    const content = entry.card.content = readContent(entry.card.kind, body, entry.content)
    put(call, world.groups.get(entry.group_id)!, entry.card, content, readDays(body, entry.valid_days))
  }
  return {}
})
