/*
 * Keeps posts, the older form of cards, in a map by number, and serves their details and quotes.
 * Others add posts through `addPost`, while the publish route creates a current card instead. The
 * detail route covers both forms, so one call can open either.
 */
import type { SupplyQuoteRecord } from '@/api/supply'
import { enterGroup } from '../groups'
import { createRoutes, refuse, reply } from '../routes'
import type { Call, Fields } from '../routes'
import type { World } from '../world'
import { personRecord } from '../world/records'
import { state } from '../world/state'
import { fullPayload, messageTypes, seedPosts, supply } from '../world/supply'
import type { Post } from '../world/supply'
import { publishCard } from './cards'
import { quotesFor, readQuote } from './quotes'

/** Cards of earlier versions. */
export const routes = createRoutes()

const posts = state('supply posts', seedPosts)
const findPost = (world: World, post_id: unknown) => posts.of(world).get(Number(post_id)) ?? refuse('卡片不存在')

/** Something that one person asks another. Answers what the message between them says. */
export function addPost(world: World, uids: readonly number[], fields: Fields) {
  const all = posts.of(world)
  // One above the highest number so far. The seed needs at least one post, because the maximum of
  // nothing is -Infinity.
  const post_id = Math.max(...all.keys()) + 1
  all.set(post_id, { uids, fields: { post_id, ...fields }, quotes: [] })
  // Returns the stored object itself, not a copy, so changes to it also show in the details.
  return all.get(post_id)!.fields
}

/**
 * Posts with `uids` are between those persons. All others belong to a group, which decides who
 * gets in.
 */
const mayAnswer = (call: Call, { uids, group_id }: Post) => uids ? uids.includes(call.user.uid) || refuse('卡片不存在') : enterGroup(call, { group_id })

routes.post('chat/group/supply/publish', (call) => {
  publishCard(call, call.body)
  return reply('发布成功')
})

/** Also finds a newer card by its number. */
routes.get<Fields>('chat/group/supply/detail', (call) => {
  const { world, query } = call
  const post = posts.of(world).get(Number(query.id))
  // Posts come first: if a newer card has the same number, the post is returned.
  if (post) return { ...post.fields, publisher: personRecord(world, call.user.uid, post.fields.user_id as number) }
  // A card can have several entries in a group. The last one counts.
  const entry = supply.of(world).entries.findLast(({ card, group_id }) => card.card_id === Number(query.id) && group_id === Number(query.group_id)) ?? refuse('卡片不存在')
  enterGroup(call, entry)
  return { ...fullPayload(world, entry), msn_type: messageTypes[entry.card.kind], group_id: entry.group_id, log_id: entry.message.log_id }
})

routes.post('chat/group/supply/quote/create', (call) => {
  const { world, user, body } = call
  const post = findPost(world, body.post_id)
  // Has to come before the push, so that a refused user leaves no quote behind.
  mayAnswer(call, post)
  post.quotes.push(readQuote(body, user.uid, world.now()))
  return reply('报价已提交')
})

routes.get<{ list: SupplyQuoteRecord[], count: number }>('chat/group/supply/quote/list', (call) => {
  const post = findPost(call.world, call.query.post_id)
  return quotesFor(call, post, post.fields.user_id as number)
})
