/*
 * Serves the supply cards of groups: publishing, quoting, editing, closing, forwarding, searching
 * and managing them. A card belongs to one person and holds its newest content, while an entry is
 * one showing of that card in one group, with its own message, content, validity, contacts and
 * quotes. Requests look up an entry, check who is asking, alter the shared state of the world and
 * then announce the result to the group's members. Every new entry goes through `put`, and every
 * later change to one, save a contact, goes through `tellChange`, which raises its revision. Once
 * a second a timer lets traders who aren't logged in act through the same functions.
 */
import type { ForwardReply, GroupSupplyStats, ManagedCardRecord, ManagedEntryRecord, ManagementReply, QuoteConflict, SupplyCardChange, SupplyCardPayload, SupplyCardType, SupplyCategoryRecord, SupplyListRecord, SupplyQuoteRecord } from '@/api/supply'
import { deliver } from './deliver'
import { whyMuted } from './groupMessages'
import { enterGroup } from './groups'
import { createRoutes, paged, refuse, reply } from './routes'
import type { Call, Fields } from './routes'
import type { World } from './world'
import type { Group } from './world/groups'
import { priceOf, productsOf } from './world/market'
import { groupRecord, personRecord } from './world/records'
import { categories } from './world/seed/market'
import { state } from './world/state'
import { cardPayload, fullPayload, isActive, messageTypes, seedPosts, showChange, statsOf, supply } from './world/supply'
import type { Card, CardContent, Entry, Post, Quote } from './world/supply'

export const routes = createRoutes()

/**
 * The part of a call that publishing and quoting need. The timer has no request and builds this by
 * hand, so code that takes a `Scene` gets its body, if it needs one, as a separate argument.
 */
type Scene = Pick<Call, 'world' | 'user' | 'send'>

// What goods are filed under

interface Place extends SupplyCategoryRecord { children: SupplyCategoryRecord[] }

/**
 * Listed models have ids of a hundred per category plus their row, so custom ones start well above
 * them. The two ranges stay apart up to 89 categories of at most 100 models each.
 */
const CUSTOM_FROM = 9000
const extraModels: Record<string, string[]> = { GPU: ['RTX 4090 24G 涡轮双宽', 'RTX 4090 24G 三风扇', 'RTX 4090D 24G 公版'] }

/**
 * A tree of two levels whose ids come from positions: the second category has id 2 and its models
 * have 200, 201 and so on. Reordering the categories or products therefore changes the ids. The
 * extra models come last, so they don't shift the rows of the market's products.
 */
const places = state<Place[]>('supply places', world => categories.map(({ code, name }, place) => ({
  category_id: place + 1,
  category_name: name,
  children: [...productsOf(world).filter(({ category }) => category === code).map(product => product.name), ...extraModels[name] ?? []]
    .map((category_name, row) => ({ category_id: (place + 1) * 100 + row, category_name })),
})))

routes.get<SupplyCategoryRecord[]>('chat/group/supply/categories', ({ world }) => places.of(world))

// Gives back the known model when the name differs just in case, so asking twice adds no duplicate
// to the category. `refuse` throws, which is why it can stand after `||` and `??` and leave a
// usable value behind.
routes.post<SupplyCategoryRecord>('chat/group/supply/category/custom/create', ({ world, body }) => {
  const name = String(body.category_name ?? '').trim() || refuse('请输入型号')
  const { children } = places.of(world).find(({ category_id }) => category_id === Number(body.pid)) ?? refuse('品类不存在')
  const known = children.find(({ category_name }) => category_name.toLowerCase() === name.toLowerCase())
  if (known) return known
  // The number counts the models of all categories, not just this one, and grows by one with each
  // addition. With 40 models in all, the new one gets 9040 and the next 9041, even in another
  // category.
  const made = { category_id: CUSTOM_FROM + places.of(world).flatMap(place => place.children).length, category_name: name, is_custom: true }
  children.push(made)
  return made
})

// What a card says

const units: Record<string, string> = { GPU: '张', 内存: '条', 硬盘: '块', CPU: '颗', 网卡: '张' }
const textOf = (value: unknown) => String(value ?? '').trim()

/**
 * An inquiry brings the names of its category and model along, and its two codes are checked for
 * presence alone. The other kinds bring one model id, which has to be found in `places`. Both ways
 * end in the same pair of names or in a refusal.
 */
function readClass(world: World, kind: SupplyCardType, body: Fields) {
  if (kind === 'inquiry') {
    const [category, model] = [textOf(body.market_category_name), textOf(body.market_product_name)]
    if (!category || !body.market_category_code) refuse('请选择品类')
    if (!model || !body.market_product_code) refuse('请选择型号')
    return { category, model }
  }
  // The body doesn't say which category the model is in, so each one is searched. A missing id
  // becomes NaN, which equals nothing, and ends in the refusal below.
  for (const { category_name: category, children } of places.of(world)) {
    const model = children.find(({ category_id }) => category_id === Number(body.category_id))?.category_name
    if (model) return { category, model }
  }
  return refuse('请选择型号')
}

/** What is missing in the body stays as it was. */
function readContent(kind: SupplyCardType, body: Fields, before: Pick<CardContent, 'category' | 'model'> & Partial<CardContent>): CardContent {
  // A field that is absent keeps its former value, but an empty string or null counts as told and
  // clears it. Fields that must not be empty add their own refusal to the result.
  const told = (name: string, known?: string) => body[name] === undefined ? known ?? '' : textOf(body[name])
  const digits = told('quantity', before.quantity).replace(/\D/g, '') || refuse('请输入数量')
  // The unit is worked out, not asked for. A model that names a whole machine or server gets 台;
  // otherwise the unit of the former quantity stays, then comes that of the category, then 件.
  // Editing "20张" with the quantity 8 gives "8张".
  const unit = /整机|服务器/.test(before.model) ? '台' : before.quantity?.replace(/^\d+/, '') ?? units[before.category] ?? '件'
  const content = { ...before, quantity: digits + unit, description: told('description', before.description) }
  // Inquiries send their condition under another field name than products do. They also leave
  // here, before the price check, which applies to products alone.
  if (kind === 'inquiry') return { ...content, condition: told('product_status', before.condition) }
  const delivery = told('delivery_type', before.delivery)
  if (kind === 'purchase') return { ...content, delivery }
  // Services may come as a list or as one text joined by 、, so "a、b" becomes two items and an
  // empty text becomes none.
  const services = body.service_flags ?? before.services ?? []
  return {
    ...content,
    delivery,
    price: told('price', before.price) || refuse('请输入价格'),
    tax: told('tax_type', before.tax),
    invoice: told('invoice_type', before.invoice),
    origin: told('source_place', before.origin),
    condition: told('condition_type', before.condition),
    services: Array.isArray(services) ? services.map(String) : textOf(services).split('、').filter(Boolean),
  }
}

/**
 * Any other number of days gives `otherwise`. A body with 2 days is thus published for 1 day,
 * while an edit with 2 keeps the entry's former number.
 */
const readDays = (body: Fields, otherwise = 1) => [1, 3, 5, 7, 30].includes(Number(body.valid_days)) ? Number(body.valid_days) : otherwise

/**
 * Accepts either field name, so the publishing routes of both versions can share it. `card_type`
 * wins when both are there.
 */
const readKind = (body: Fields) => {
  const kind = textOf(body.card_type ?? body.post_type)
  return ['inquiry', 'purchase', 'product'].includes(kind) ? kind as SupplyCardType : refuse('卡片类型错误')
}

// Cards in groups

const changeOf = (entry: Entry): SupplyCardChange => ({ group_id: entry.group_id, log_id: entry.message.log_id, card: cardPayload(entry) })

/** Every open room shows the entry as it is now. */
function tellChange({ world, send }: Pick<Call, 'world' | 'send'>, entry: Entry) {
  // Has to come first, because the message and the payload sent below are both built from the
  // entry and should carry the new number. `chosenEntries` compares it with what the person last
  // saw.
  entry.revision += 1
  showChange(entry)
  const data = changeOf(entry)
  // With the group gone there is nobody to tell, and the caller still gets the change as its
  // answer.
  for (const uid of world.groups.get(entry.group_id)?.members.keys() ?? []) send(uid, { type: 'supply_card_v2_update', data })
  return data
}

/**
 * Returns the group once the person is in it and not muted. The reason from `whyMuted` is the
 * refusal itself, so `forward` can report it for each group.
 */
function mayPublish(call: Pick<Call, 'world' | 'user'>, group_id: unknown) {
  const { group, member } = enterGroup(call, { group_id })
  const problem = whyMuted(group, member)
  if (problem) refuse(problem)
  return group
}

/** Brings a card into a group, as a message. */
function put({ world, user, send }: Scene, group: Group, card: Card, content: CardContent, valid_days: number) {
  const { group_id } = group.profile
  const { entries } = supply.of(world)
  const sent_at = world.now()
  // The message needs the card's payload and the entry needs the message, so the entry starts as a
  // draft without one. Its id is the position in the list plus one, which stays unique as long as
  // entries are closed and not taken out. A validity of 3 days adds 259,200 seconds.
  const draft = { entry_id: entries.length + 1, card, group_id, uid: user.uid, content, revision: 1, isClosed: false, valid_days, sent_at, expires_at: sent_at + valid_days * 86_400, quotes: [], contacts: new Set<number>() }
  const message = deliver({ world, send }, 'group_chat', group, { uid: user.uid, msn: JSON.stringify(cardPayload(draft)), msn_type: messageTypes[card.kind] })
  const entry: Entry = { ...draft, message }
  entries.push(entry)
  // Counted after the push, so the numbers sent to the members include the new entry.
  const data = { group_id, ...statsOf(world, group_id) }
  for (const uid of group.members.keys()) send(uid, { type: 'supply_stats', data })
  return entry
}

/**
 * The card and its entry start with the same content object. That works because edits put a new
 * object in its place and don't alter the old one, which entries in other groups may still use.
 */
function createCard({ world, user }: Pick<Call, 'world' | 'user'>, kind: SupplyCardType, content: CardContent) {
  const { cards } = supply.of(world)
  const card = { card_id: cards.length + 1, kind, uid: user.uid, content }
  cards.push(card)
  return card
}

/**
 * All reading and checking comes before `createCard`, which is evaluated last among the steps that
 * can refuse, so a refused request leaves no card without an entry. Without a valid number of days
 * the entry lasts one day.
 */
export function publishCard(scene: Scene, body: Fields) {
  const kind = readKind(body)
  const group = mayPublish(scene, body.group_id)
  const content = readContent(kind, body, readClass(scene.world, kind, body))
  return put(scene, group, createCard(scene, kind, content), content, readDays(body))
}

/**
 * Answers already given, by person and operation.
 */
const operations = state('supply operations', () => new Map<string, unknown>())

/** A request that comes again because its answer was lost gets the same answer, and nothing is done twice. */
export const once = <Data>(answer: (call: Call) => Data) => (call: Call): Data => {
  const done = operations.of(call.world)
  // The person is part of the key, so two people may use the same operation number. The route
  // isn't, so a person's number has to be new for each operation, whatever the route.
  const name = `${call.user.uid} ${call.body.operation_id || refuse('缺少操作编号')}`
  // Asks `has` and not for the value, since an answer may be empty. When `answer` throws, nothing
  // is stored, and the same operation number can be tried again after a refusal.
  if (!done.has(name)) done.set(name, answer(call))
  return done.get(name) as Data
}

routes.post<{ card_id: number } & SupplyCardChange>('chat/group/supply/v2/publish', once((call) => {
  const entry = publishCard(call, call.body)
  return { card_id: entry.card.card_id, ...changeOf(entry) }
}))

const findEntry = (world: World, entry_id: unknown) => supply.of(world).entries.find(entry => entry.entry_id === Number(entry_id)) ?? refuse('卡片不存在')

/** The entry that a call names, in a group that the caller is in. */
function enterEntry(call: Pick<Call, 'world' | 'user'>, { entry_id }: Fields) {
  const entry = findEntry(call.world, entry_id)
  // The owner gets in without being in the group, and so still reaches the card after leaving. An
  // entry has a `group_id`, which is all that `enterGroup` is given for anybody else.
  if (entry.card.uid !== call.user.uid) enterGroup(call, entry)
  return entry
}

/**
 * Ownership follows the card, not who put it into the group. Somebody who forwarded another
 * person's card can't change that entry, but the card's owner can. Entries that are closed or
 * expired are refused, so neither can be edited back to life.
 */
function ownEntry({ world, user }: Pick<Call, 'world' | 'user'>, { entry_id }: Fields) {
  const entry = findEntry(world, entry_id)
  if (entry.card.uid !== user.uid) refuse('只能操作自己发布的卡片')
  if (!isActive(entry, world.now())) refuse('卡片已关闭或已失效')
  return entry
}

/**
 * The flag is set before the change is told, so that members receive the closed state. Nothing
 * here takes it back; showing the card again means a new entry.
 */
function close(scene: Pick<Call, 'world' | 'send'>, entry: Entry) {
  entry.isClosed = true
  return tellChange(scene, entry)
}

function change(scene: Pick<Call, 'world' | 'send'>, entry: Entry, body: Fields) {
  const { world } = scene
  // Starts from this entry's own content, which may differ from that of the card in other groups.
  // The card takes over the result as its newest content, while its other entries stay as they
  // are.
  entry.content = entry.card.content = readContent(entry.card.kind, body, entry.content)
  entry.edited_at = world.now()
  // The period starts again from now and not from when the card was sent. An entry edited on its
  // second day with 3 days lasts three more. An unknown number keeps the former length but also
  // restarts it.
  if (body.valid_days !== undefined) {
    entry.valid_days = readDays(body, entry.valid_days)
    entry.expires_at = world.now() + entry.valid_days * 86_400
  }
  return tellChange(scene, entry)
}

const conflictOf = ({ entry_id, group_id, quotes }: Entry): QuoteConflict => ({ entry_id, group_id, quote_count: quotes.length })

// Quotes were made for the content as it stood, so a quoted entry isn't edited in place. Without
// the mode `close` it stays untouched and the conflict is the answer. As `once` keeps that answer
// too, the follow-up request needs a new operation number.
routes.post<SupplyCardChange | { quoted_entry_ids: number[], conflicts: QuoteConflict[] }>('chat/group/supply/v2/edit', once((call) => {
  const entry = ownEntry(call, call.body)
  if (!entry.quotes.length) return change(call, entry, call.body)
  if (call.body.quote_conflict_mode === 'close') return close(call, entry)
  return { quoted_entry_ids: [entry.entry_id], conflicts: [conflictOf(entry)] }
}))

routes.post<SupplyCardChange>('chat/group/supply/v2/close', once(call => close(call, ownEntry(call, call.body))))

routes.post<{ creator_uid: number }>('chat/group/supply/v2/contact', once((call) => {
  const entry = enterEntry(call, call.body)
  if (!isActive(entry, call.world.now())) refuse('卡片已关闭或已失效')
  // A set, so a person who asks several times counts once. The revision stays, because nothing
  // that the group sees is altered by this line.
  entry.contacts.add(call.user.uid)
  return { creator_uid: entry.card.uid }
}))

/** Whose card it is stays as it was; only who changes a copy makes it their own. */
function forward(call: Call, isModified: boolean): ForwardReply {
  const { world, body } = call
  const card = supply.of(world).cards.find(({ card_id }) => card_id === Number(body.card_id)) ?? refuse('卡片不存在')
  const isOwner = card.uid === call.user.uid
  // Somebody else's card has to be forwarded from an entry they can see. The owner may leave it
  // out and gets the card's latest entry, in whatever group. The refusal sits inside the search
  // and is thrown at the first entry of the card.
  const source = body.source_entry_id ? enterEntry(call, { entry_id: body.source_entry_id }) : supply.of(world).entries.findLast(entry => entry.card === card && (isOwner || refuse('缺少来源卡片')))!
  if (source.card !== card) refuse('卡片不存在')
  // Owners may forward a card that has ended, and so bring it back in a new entry.
  if (!isOwner && !isActive(source, world.now())) refuse('卡片已关闭或已失效')
  // Read before the loop, so wrong content refuses the whole request and isn't reported group by
  // group.
  const content = isModified ? readContent(card.kind, body, source.content) : source.content
  let copied = card
  const done: ForwardReply = { success_group_ids: [], failed: [] }
  for (const group_id of (Array.isArray(body.group_ids) ? body.group_ids : []).map(Number)) {
    try {
      const group = mayPublish(call, group_id)
      // The copy is made when the first group lets the person in, and the later groups share it.
      // If groups 3, 5 and 7 are chosen and 3 refuses, 5 creates the card and 7 reuses it; if all
      // refuse, no card is made.
      if (isModified && copied === card) copied = createCard(call, card.kind, content)
      put(call, group, copied, content, readDays(body, source.valid_days))
      done.success_group_ids.push(group_id)
    } catch (error) {
      done.failed.push({ group_id, reason: (error as Error).message })
    }
  }
  return done
}

routes.post<ForwardReply>('chat/group/supply/v2/forward/batch', once(call => forward(call, false)))
routes.post<ForwardReply>('chat/group/supply/v2/forward/batch/modified', once(call => forward(call, true)))

const kindNames = { inquiry: '询价', purchase: '求购', product: '商品' }

/**
 * The caller has to pass `words` in lower case, as just the entry's side is converted. The name of
 * the kind is part of the text, so searching for 询价 finds inquiries.
 */
const hasWords = ({ card, content }: Entry, words: string, author = '') =>
  `${kindNames[card.kind]} ${content.category} ${content.model} ${content.description} ${author}`.toLowerCase().includes(words)

routes.get<{ list: SupplyListRecord[], total: number, has_more: boolean }>('chat/group/supply/v2/list', (call) => {
  const { world, user, query } = call
  enterGroup(call, query)
  const words = textOf(query.keyword).toLowerCase()
  // Filtering makes a new array, so the sort leaves the shared list in order of creation, which
  // the ids and `findLast` depend on. A request without a type matches no card, since showing all
  // kinds takes the word `all`.
  const found = supply.of(world).entries
    .filter(entry => entry.group_id === Number(query.group_id) && isActive(entry, world.now()))
    .filter(({ card }) => query.type === 'all' || card.kind === query.type)
    .filter(entry => !words || hasWords(entry, words, world.people.get(entry.card.uid)!.nickname))
    .sort((one, other) => other.sent_at - one.sent_at)
  const { list, count } = paged(found, query)
  // There is more when the pages so far hold less than the total: with 45 entries at 20 a page,
  // page 2 gives 40 < 45 and page 3 gives 60, which ends it.
  return {
    list: list.map((entry) => {
      const card_payload = { ...cardPayload(entry), user: personRecord(world, user.uid, entry.card.uid) }
      const { card_id, entry_id, entry_revision, sent_at, quote_count } = card_payload
      const has_quoted = entry.quotes.some(({ uid }) => uid === user.uid) ? 1 : 0
      return { card_id, entry_id, entry_revision, sent_at, quote_count, group_id: entry.group_id, log_id: entry.message.log_id, has_quoted, card_payload }
    }),
    total: count,
    has_more: (Number(query.page) || 1) * (Number(query.limit) || 20) < count,
  }
})

routes.get<GroupSupplyStats>('chat/group/supply/stats', (call) => {
  enterGroup(call, call.query)
  return statsOf(call.world, Number(call.query.group_id))
})

// Closed and expired entries open here too, and the status tells them apart.
routes.get<{ card: { id: number }, entry: { id: number, version: number, status: string }, card_payload: SupplyCardPayload }>('chat/group/supply/v2/entry/detail', (call) => {
  const entry = enterEntry(call, call.query)
  const card_payload = { ...fullPayload(call.world, entry), group_id: entry.group_id, log_id: entry.message.log_id }
  return { card: { id: entry.card.card_id }, entry: { id: entry.entry_id, version: entry.revision, status: card_payload.entry_status }, card_payload }
})

// Quotes

function tellQuote({ world, send }: Pick<Call, 'world' | 'send'>, entry: Entry) {
  const { uid } = entry.card
  // The first notice takes its version from the clock and each later one adds 1, so the owner's
  // versions keep rising. The unread count goes up even when a quote replaces a former one.
  const former = world.quoteNotices.get(uid)
  const snapshot = {
    unread_count: (former?.unread_count ?? 0) + 1,
    version: (former?.version ?? world.now()) + 1,
    source_type: 'v2' as const,
    group_id: entry.group_id,
    card_id: entry.card.card_id,
    entry_id: entry.entry_id,
  }
  world.quoteNotices.set(uid, snapshot)
  send(uid, { type: 'supply_quote_count', data: snapshot })
}

/**
 * Shared by quotes on entries and on older posts; the first quote read here gets 1001.
 */
let lastQuoteId = 1000

function readQuote({ price, quantity, exchange_time, remark }: Fields, uid: number, created_at: number): Quote {
  // Written as "not greater than zero" so that text which isn't a number, being NaN, is refused as
  // well.
  if (!(Number(price) > 0)) refuse('请填写正确的报价金额')
  if (!(Number(quantity) > 0) || !textOf(exchange_time)) refuse('请完善报价信息')
  return { id: ++lastQuoteId, uid, price: textOf(price), quantity: textOf(quantity), exchange_time: textOf(exchange_time), remark: textOf(remark).slice(0, 200), created_at }
}

/**
 * Used by the route and by the timer. It checks the card and who quotes, but not whether that
 * person is in the group or muted; callers see to that first. The group then learns the new number
 * of quotes, and the owner alone gets the notice.
 */
export function quoteOn(scene: Scene, entry: Entry, body: Fields) {
  const { world, user } = scene
  if (entry.card.kind !== 'inquiry') refuse('仅询价可报价')
  if (entry.card.uid === user.uid) refuse('不能给自己报价')
  if (!isActive(entry, world.now())) refuse('该询价已失效')
  const quote = readQuote(body, user.uid, world.now())
  entry.quotes = [...entry.quotes.filter(({ uid }) => uid !== user.uid), quote] // a new one takes the place of the former
  tellChange(scene, entry)
  tellQuote(scene, entry)
}

routes.post('chat/group/supply/v2/quote/create', once((call) => {
  const entry = enterEntry(call, call.body)
  // The person quoted on a certain card, so the entry must still be of that card.
  if (entry.card.card_id !== Number(call.body.expected_card_id)) refuse('入口已变更，请刷新后重试')
  // Entered again because the mute check needs the member, which `enterEntry` doesn't return.
  const { group, member } = enterGroup(call, entry)
  const problem = whyMuted(group, member)
  if (problem) refuse(problem)
  quoteOn(call, entry, call.body)
  return reply('报价已提交')
}))

/** Others' prices are for who has asked for them; everybody else finds their own. */
function quotesFor({ world, user, query }: Call, { quotes }: { quotes: Quote[] }, owner: number) {
  // Filtered before paging, so the count gives away no more than the list does: of five quotes, a
  // supplier who made one sees a count of 1.
  const { list, count } = paged(quotes.filter(({ uid }) => owner === user.uid || uid === user.uid), query)
  return {
    list: list.map(({ uid, ...quote }): SupplyQuoteRecord =>
      ({ ...quote, quote_uid: uid, is_mine: uid === user.uid ? 1 : 0, user: personRecord(world, user.uid, uid) })),
    count,
  }
}

routes.get<{ list: SupplyQuoteRecord[], count: number }>('chat/group/supply/v2/quote/list', (call) => {
  const entry = enterEntry(call, call.query)
  return quotesFor(call, entry, entry.card.uid)
})

// Lists one person's quotes across the entries of all groups, newest first. A replaced quote is
// gone from its entry and so from here. The title is the model as the entry names it now.
routes.get<{ list: { id: number, title: string, price: string, created_at: number }[], count: number }>('chat/group/supply/quote/user_list', ({ world, query }) => {
  const made = supply.of(world).entries
    .flatMap(({ quotes, content }) => quotes.filter(({ uid }) => uid === Number(query.uid)).map(quote => ({ quote, title: content.model })))
    .sort((one, other) => other.quote.created_at - one.quote.created_at)
  const { list, count } = paged(made, query)
  return { list: list.map(({ quote: { id, price, created_at }, title }) => ({ id, title, price, created_at })), count }
})

// One's own cards in all groups

const statusOf = (entry: Entry, now: number): ManagedEntryRecord['entry_status'] =>
  entry.isClosed ? 'closed' : entry.expires_at <= now ? 'expired' : entry.edited_at ? 'edited' : 'active'

/**
 * Sums up one card over all the groups it was put into. What still runs takes precedence: the
 * status, the prices and the entry shown come from active entries if there are some, and from the
 * ended ones otherwise.
 */
function managedCard({ world, user }: Call, card: Card): ManagedCardRecord {
  const now = world.now()
  const entries = supply.of(world).entries.filter(entry => entry.card === card)
  const active = entries.filter(entry => isActive(entry, now))
  const shown = active.at(-1) ?? entries.at(-1)!
  const prices = (active.length ? active : entries).flatMap(({ quotes }) => quotes).map(({ price }) => Number(price))
  // One set over all the entries, so somebody who made contact in two groups counts once: {4, 7}
  // and {7, 9} give 3.
  const contactsOf = (among: Entry[]) => new Set(among.flatMap(({ contacts }) => [...contacts])).size
  // A card without active entries is expired if none was closed by hand, and closed if at least
  // one was. The payload shows the card's newest content in place of the entry's. Without prices
  // the range is left out, because spreading 0 adds no field.
  return {
    card_id: card.card_id,
    card_type: card.kind,
    display_status: active.length ? 'effective' : entries.every(({ isClosed }) => !isClosed) ? 'expired' : 'closed',
    card_payload: cardPayload({ ...shown, content: card.content }),
    ...prices.length && { quote_price_range: { min: String(Math.min(...prices)), max: String(Math.max(...prices)) } },
    contact_user_count: contactsOf(entries),
    effective_contact_user_count: contactsOf(active),
    groups: [...new Set(entries.map(({ group_id }) => group_id))].flatMap((group_id) => {
      const group = world.groups.get(group_id)
      // An empty list drops the group from the result, as `flatMap` joins the lists.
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
  // Makes a filter out of a number of days, where one fitting entry is enough for the card. A
  // missing or zero number lets every card through. For "7" the test receives 604,800 seconds.
  const within = (days: string | undefined, fits: (entry: Entry, seconds: number) => boolean) => (record: ManagedCardRecord) =>
    !Number(days) || entriesOf(record).some(entry => fits(entry, Number(days) * 86_400))
  const words = textOf(query.keyword).toLowerCase()
  const hasCompany = (record: ManagedCardRecord) => record.contact_user_count > 0 || entriesOf(record).some(({ quotes }) => quotes.length)

  // The status is matched entry by entry, with edited ones counting as effective. A card that runs
  // in one group and has expired in another is therefore found under both. Cards are then ordered
  // by their newest entry.
  const found = own
    .filter(({ groups }) => query.status === 'all' || groups.some(group => group.entries.some(({ entry_status }) =>
      (entry_status === 'active' || entry_status === 'edited' ? 'effective' : entry_status) === query.status)))
    .filter(record => query.behavior === 'all' || hasCompany(record) === (query.behavior === 'has'))
    .filter(within(query.sent_within_days, ({ sent_at }, seconds) => sent_at > now - seconds))
    .filter(within(query.expire_within_days, (entry, seconds) => isActive(entry, now) && entry.expires_at < now + seconds))
    .filter(record => !words || entriesOf(record).some(entry => hasWords(entry, words)))
    .sort((one, other) => Math.max(...entriesOf(other).map(({ sent_at }) => sent_at)) - Math.max(...entriesOf(one).map(({ sent_at }) => sent_at)))
  // The overview counts the person's cards of the chosen type, whatever the other filters say, so
  // searching doesn't change its numbers. Consultants are added up per card, and somebody who
  // asked about two cards counts twice.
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

/** The chosen entries, as the person has seen them. */
function chosenEntries(call: Call) {
  const chosen: Fields[] = Array.isArray(call.body.entries) ? call.body.entries : []
  if (!chosen.length) refuse('请选择群聊消息')
  // The whole list is checked before the callers change anything, so one stale or foreign entry
  // refuses the batch and leaves the rest as they were.
  return chosen.map((one) => {
    const entry = ownEntry(call, one)
    // A new quote raises the revision too. Someone who saw revision 3 can't close or edit revision
    // 4 without looking again.
    if (entry.revision !== Number(one.entry_revision)) refuse('群聊消息版本已更新，请刷新后重试')
    return entry
  })
}

routes.post('chat/group/supply/v2/manage/close/batch', once((call) => {
  for (const entry of chosenEntries(call)) close(call, entry)
  return reply('关闭成功')
}))

routes.post<{ conflicts?: QuoteConflict[] }>('chat/group/supply/v2/manage/edit/batch', once((call) => {
  const { world, body } = call
  const chosen = chosenEntries(call)
  const quoted = chosen.filter(({ quotes }) => quotes.length)
  // Without a decision about the quoted entries nothing is changed, not even those without quotes.
  if (quoted.length && !body.quote_conflict_mode) return { conflicts: quoted.map(conflictOf) }
  for (const entry of chosen) {
    if (!quoted.includes(entry)) {
      change(call, entry, body)
      continue
    }
    close(call, entry)
    // Any mode but `repost` ends with the closing. The quotes stay with the closed entry.
    if (body.quote_conflict_mode !== 'repost') continue
    // The new content goes to the card but not to the closed entry, which keeps what was quoted
    // on. The same card then appears in the group as a new entry, without quotes and with a new
    // message.
    const content = entry.card.content = readContent(entry.card.kind, body, entry.content)
    put(call, world.groups.get(entry.group_id)!, entry.card, content, readDays(body, entry.valid_days))
  }
  return {}
}))

// Cards of earlier versions

const posts = state('supply posts', seedPosts)
const findPost = (world: World, post_id: unknown) => posts.of(world).get(Number(post_id)) ?? refuse('卡片不存在')

/** Something that one person asks another. Answers what the message between them says. */
export function addPost(world: World, uids: readonly number[], fields: Fields) {
  const all = posts.of(world)
  // One above the highest number in use. The map has to hold at least one post, since the maximum
  // of nothing is -Infinity.
  const post_id = Math.max(...all.keys()) + 1
  all.set(post_id, { uids, fields: { post_id, ...fields }, quotes: [] })
  return all.get(post_id)!.fields
}

/**
 * A post names either the people it is between or a group. Outsiders of the first sort get the
 * same refusal as for a number that doesn't exist.
 */
const mayAnswer = (call: Call, { uids, group_id }: Post) => uids ? uids.includes(call.user.uid) || refuse('卡片不存在') : enterGroup(call, { group_id })

routes.post('chat/group/supply/publish', once((call) => {
  publishCard(call, call.body)
  return reply('发布成功')
}))

/** Also finds a newer card by its number. */
routes.get<Fields>('chat/group/supply/detail', (call) => {
  const { world, query } = call
  // Posts and cards are numbered separately, so the same number can mean both; the post wins. A
  // card also needs its group, and its latest entry there is shown.
  const post = posts.of(world).get(Number(query.id))
  if (post) return { ...post.fields, publisher: personRecord(world, call.user.uid, post.fields.user_id as number) }
  const entry = supply.of(world).entries.findLast(({ card, group_id }) => card.card_id === Number(query.id) && group_id === Number(query.group_id)) ?? refuse('卡片不存在')
  enterGroup(call, entry)
  return { ...fullPayload(world, entry), msn_type: messageTypes[entry.card.kind], group_id: entry.group_id, log_id: entry.message.log_id }
})

routes.post('chat/group/supply/quote/create', once((call) => {
  const { world, user, body } = call
  const post = findPost(world, body.post_id)
  mayAnswer(call, post)
  // Added to the end, so a person's former quotes on a post stay, unlike on an entry.
  post.quotes.push(readQuote(body, user.uid, world.now()))
  return reply('报价已提交')
}))

routes.get<{ list: SupplyQuoteRecord[], count: number }>('chat/group/supply/quote/list', (call) => {
  const post = findPost(call.world, call.query.post_id)
  return quotesFor(call, post, post.fields.user_id as number)
})

// The market goes on

const traders = [8, 9, 10, 11, 12, 13, 14, 16, 17, 18]
/**
 * Gives undefined for an empty list, which the callers below test before they go on.
 */
const pick = <One>(all: readonly One[]) => all[Math.floor(Math.random() * all.length)]
/** Whether something happens now that happens once in so many seconds. */
const isTime = (seconds: number) => Math.random() < 1 / seconds

/** Who isn't here plays their own part: asks, offers, quotes, and closes what is settled. */
routes.everySecond(({ world, send }) => {
  // Traders with a login are left to the real person; the others act on their own.
  const watching = new Set(Array.from(world.logins.values(), ({ uid }) => uid))
  const away = traders.filter(uid => !watching.has(uid))
  const active = supply.of(world).entries.filter(entry => isActive(entry, world.now()))
  const as = (uid: number) => ({ world, send, user: world.people.get(uid)! })

  if (isTime(50)) {
    // An active entry by an absent trader serves as the pattern for a new card in the same group.
    // Just the leading number is replaced, so "20张" may become "8张" and the unit stays.
    const model = pick(active.filter(({ uid }) => away.includes(uid)))
    if (model) {
      const content = { ...model.content, quantity: model.content.quantity.replace(/^\d+/, String(pick([2, 4, 8, 16, 24, 48, 64]))) }
      const scene = as(model.uid)
      put(scene, world.groups.get(model.group_id)!, createCard(scene, model.card.kind, content), content, 3)
    }
  }
  // An inquiry gathers up to three quotes, or five while its owner is logged in. For such an owner
  // a quote comes about every 6 seconds and otherwise every 20, as long as a supplier and a
  // product are found.
  const asked = pick(active.filter(({ card, quotes }) => card.kind === 'inquiry' && quotes.length < (watching.has(card.uid) ? 5 : 3)))
  if (asked && isTime(watching.has(asked.card.uid) ? 6 : 20)) {
    // A supplier has to be a member, as `quoteOn` doesn't check it, and must not have quoted yet,
    // so the timer adds quotes and replaces none.
    const supplier = pick(away.filter(uid => uid !== asked.card.uid && world.groups.get(asked.group_id)!.members.has(uid) && asked.quotes.every(quote => quote.uid !== uid)))
    const product = productsOf(world).find(({ name }) => name === asked.content.model)
    if (supplier && product) {
      // Between 97% and 102% of the market price: for 10,000 that is 9,700 to 10,200. A model
      // without a market product has no such price and gets no quote.
      const price = Math.round(priceOf(product) * (0.97 + Math.random() * 0.05))
      quoteOn(as(supplier), asked, { price, quantity: Number.parseInt(asked.content.quantity), exchange_time: pick(['1天', '3天', '5天', '一周']) })
    }
  }
  // About every two minutes, one entry that an absent trader sent more than six hours ago is
  // closed. The list dates from the start of this tick, so a card put in above isn't in it.
  const settled = isTime(120) && pick(active.filter(({ uid, sent_at }) => away.includes(uid) && sent_at < world.now() - 6 * 3600))
  if (settled) close({ world, send }, settled)
})
