import type { SupplyQuoteRecord } from '@/api/supply'
import { findJoinedGroup } from '../groups'
import { createRoutes, refuse, reply } from '../routes'
import type { Call, JsonObject } from '../routes'
import { sendMessage } from '../sendMessage'
import type { World } from '../world'
import { cardKinds } from '../world/cardKinds'
import { WITHDRAWN } from '../world/chats'
import type { Chat, Message } from '../world/chats'
import { personRecord } from '../world/records'
import { cardPayloadWithPublisher, seedLegacyCards, supply } from '../world/supply'
import type { LegacyCard } from '../world/supply'
import { worldState } from '../world/worldState'
import { publishCard } from './cards'
import type { SupplyContext } from './cards'
import { readKind } from './content'
import { pageOfVisibleQuotes, sendQuoteNotice, withQuote } from './quotes'

/** Legacy cards: those of earlier app versions, and all inquiries in private chats. The API calls them posts. */
export const routes = createRoutes()

const legacyCards = worldState('supply posts', seedLegacyCards)
const findLegacyCard = (world: World, post_id: unknown) =>
  legacyCards.of(world).get(Number(post_id)) ?? refuse('卡片不存在')

/** Adds an inquiry in a private chat, and returns the content of its message. */
export function addLegacyCard(world: World, uids: readonly number[], fields: JsonObject) {
  const storedCards = legacyCards.of(world)
  const post_id = Math.max(...storedCards.keys()) + 1
  storedCards.set(post_id, { uids, fields: { post_id, ...fields }, quotes: [] })
  return storedCards.get(post_id)!.fields
}

export function sendInquiry({ world, send, user }: SupplyContext, chat: Chat, uid: number, inquiry: JsonObject) {
  const fields = addLegacyCard(world, [user.uid, uid], { ...inquiry, post_type: 'inquiry', user_id: user.uid })
  const INQUIRY = 20
  const message = sendMessage({ world, send }, 'u_user_chat', chat, {
    uid: user.uid,
    msn: JSON.stringify(fields),
    msn_type: INQUIRY,
  })
  findLegacyCard(world, fields.post_id).message = message
  return message
}

/** Whether the inquiry in a message has quotes. Such a message can't be withdrawn. */
export const hasQuotes = (world: World, message: Message) =>
  [...legacyCards.of(world).values()].some(post => post.message === message && post.quotes.length > 0)

/** Cards in the seed data have no message, and never end. */
function hasEnded({ fields, message }: LegacyCard, now: number) {
  return (
    message !== undefined &&
    (message.msn_type === WITHDRAWN || message.send_time + Number(fields.valid_days) * 86_400 <= now)
  )
}

/** Only the participants of the private chat or group may open a card. */
function checkAccess(call: Call, { uids = [], group_id, fields }: LegacyCard) {
  if ([fields.user_id, ...uids].includes(call.user.uid)) return
  if (!group_id) refuse('卡片不存在')
  findJoinedGroup(call, { group_id }) // refuses users who aren't members
}

/** The API's call for publishing legacy cards. Here it publishes a current one. */
routes.post('chat/group/supply/publish', call => {
  publishCard(call, call.body)
  return reply('发布成功')
})

/** Also finds newer cards by `card_id`. */
routes.get<JsonObject>('chat/group/supply/detail', call => {
  const { world, query } = call
  const post = legacyCards.of(world).get(Number(query.id))
  if (post) {
    checkAccess(call, post)
    return { ...post.fields, publisher: personRecord(world, call.user.uid, post.fields.user_id as number) }
  }
  const entry =
    supply
      .of(world)
      .entries.findLast(
        ({ card, group_id }) => card.card_id === Number(query.id) && group_id === Number(query.group_id),
      ) ?? refuse('卡片不存在')
  findJoinedGroup(call, entry) // refuses users who aren't members
  return {
    ...cardPayloadWithPublisher(world, entry),
    msn_type: cardKinds[entry.card.kind].messageType,
    group_id: entry.group_id,
    log_id: entry.message.log_id,
  }
})

routes.post('chat/group/supply/quote/create', call => {
  const { world, body } = call
  const post = findLegacyCard(world, body.post_id)
  const { fields, message } = post
  checkAccess(call, post)
  post.quotes = withQuote(
    call,
    { kind: readKind(fields), uid: fields.user_id as number, isOver: hasEnded(post, world.now()), quotes: post.quotes },
    body,
  )
  fields.quote_count = post.quotes.length
  if (message) message.msn = JSON.stringify(fields)
  sendQuoteNotice(call, fields.user_id as number, {
    source_type: 'legacy',
    group_id: post.group_id,
    post_id: fields.post_id as number,
  })
  return reply('报价已提交')
})

routes.get<{ list: SupplyQuoteRecord[]; count: number }>('chat/group/supply/quote/list', call => {
  const post = findLegacyCard(call.world, call.query.post_id)
  return pageOfVisibleQuotes(call, post, post.fields.user_id as number)
})
