import type {
  ChatPartner,
  ConversationPage,
  ConversationDirectory,
  ConversationRemoval,
  CustomerRecord,
  MessagePage,
  PrivateInquiryReply,
  QuickReplyPage,
  StaffAccount,
} from '@/api/chats'
import { contactRecordsOf } from './contacts'
import { pageFromEnd } from './groupMessages'
import { findMessageToWithdraw, isWithdrawal, validateMessage } from './messageRules'
import { createRoutes, paged, refuse, reply, toTrimmedText } from './routes'
import type { UserContext, Call, JsonObject, FrameCall } from './routes'
import { getRecipientIds, sendMessage, sendListUpdate } from './sendMessage'
import { hasQuotes, sendInquiry } from './supply/legacyCards'
import { isListed, getLastLogId, markRead, WITHDRAWN } from './world/chats'
import type { Conversation } from './world/chats'
import { compareNames, getPinyinInitial } from './world/pinyin'
import { conversationRecord, groupRecord, getLastTime, messageRecord, personRecord } from './world/records'
import { worldState } from './world/worldState'

export const routes = createRoutes()

/** `uuid` is the id of the other user, as in the requests and frames. */
function getPrivateChat({ world, user }: UserContext, uuid: unknown) {
  const uid = Number(uuid)
  if (uid === user.uid) refuse('不能和自己聊天')
  if (!world.people.has(uid)) refuse('用户不存在')
  return world.privateChat(user.uid, uid)
}

/** A shop with customer service, or the platform itself. */
const findMerchant = ({ world }: UserContext, mer_id: unknown) =>
  world.merchants.get(Number(mer_id)) ?? refuse('商户不存在')
const getServiceChat = (context: UserContext, mer_id: unknown) =>
  context.world.serviceChat(context.user.uid, findMerchant(context, mer_id).mer_id)

/** A customer's chat, as seen by the merchant's customer service agents. */
function getCustomerChat(context: UserContext, customer: unknown, mer_id: unknown) {
  const { mer_id: id, staff } = findMerchant(context, mer_id)
  if (!staff.includes(context.user.uid)) refuse('您不是该店铺的客服')
  if (!context.world.people.has(Number(customer))) refuse('用户不存在')
  return context.world.serviceChat(Number(customer), id)
}

// Opening a chat marks it as read. New messages are read immediately until the chat is closed. These frames get no
// reply.
function openChat({ world, user, connection }: FrameCall, chat: Conversation) {
  world.openChats.set(connection, { chat, uid: user.uid })
  markRead(chat, user.uid)
}

function closeChat({ world, connection }: FrameCall, chat: Conversation) {
  if (world.openChats.get(connection)?.chat === chat) world.openChats.delete(connection)
}

for (const [moment, handler] of [
  ['start', openChat],
  ['end', closeChat],
] as const) {
  routes.frame(`user_chat_${moment}`, call => handler(call, getPrivateChat(call, call.data.uuid)))
  routes.frame(`chat_${moment}`, call => handler(call, getServiceChat(call, call.data.mer_id)))
  // Customer service agents aren't members of the chat, so nothing is marked as read for them. Only their access is
  // checked.
  routes.frame(`service_chat_${moment}`, call => {
    getCustomerChat(call, call.data.uid, call.data.mer_id)
  })
}

// Messages between users, from a customer to a shop, and from a shop to a customer. `uid` 0 is the shop.
routes.frame('u_user_chat', call =>
  handleMessage(call, 'u_user_chat', getPrivateChat(call, call.data.uuid), { uid: call.user.uid }),
)
routes.frame('send_chat', call =>
  handleMessage(call, 'send_chat', getServiceChat(call, call.data.mer_id), { uid: call.user.uid }),
)
routes.frame('service_chat', call =>
  handleMessage(call, 'service_chat', getCustomerChat(call, call.data.uid, call.data.mer_id), {
    uid: 0,
    staff: call.user.uid,
  }),
)

/** Sends a new message, or withdraws one. */
function handleMessage(
  { world, send, data }: FrameCall,
  type: string,
  chat: Conversation,
  author: { uid: number; staff?: number },
) {
  if (!isWithdrawal(data)) return sendMessage({ world, send }, type, chat, { ...author, ...validateMessage(data) })
  const message = findMessageToWithdraw(world, chat, author.uid, data)
  if (hasQuotes(world, message)) refuse('该询价已有报价，不能撤回')
  Object.assign(message, { msn: '', msn_type: WITHDRAWN })
  for (const uid of getRecipientIds(world, chat)) send(uid, { type: 'revoke', data: { log_id: message.log_id } })
  sendListUpdate({ world, send }, chat)
}

/** The user's conversations, newest first. Empty chats are left out, except new groups. */
function conversationsOf({ world, user }: UserContext) {
  const groups = [...world.groups.values()].filter(({ members }) => members.has(user.uid))
  const privateChats = world.conversations.filter(({ members, messages }) => members.has(user.uid) && messages.length)
  return [...groups, ...privateChats]
    .filter(chat => isListed(chat, user.uid))
    .sort(
      (one, other) =>
        getLastTime(other, user.uid) - getLastTime(one, user.uid) || getLastLogId(other) - getLastLogId(one),
    )
}

routes.get<ConversationPage>('service/lst', call =>
  paged(conversationsOf(call), call.query, chat => conversationRecord(call.world, chat, call.user.uid)),
)

/** Possible recipients. `tab` chooses between contacts by name, groups by name, and conversations, newest first. */
routes.get<ConversationDirectory>('chat/conversation/list', call => {
  const searchText = toTrimmedText(call.query.keyword).toLowerCase()
  return paged(
    directoryRows(call).filter(row => getNames(row).some(name => name.toLowerCase().includes(searchText))),
    call.query,
  )
})

function directoryRows(call: Call): JsonObject[] {
  switch (call.query.tab) {
    case 'contact':
      return contactRecordsOf(call)
    case 'group':
      return groupRows(call)
    default:
      return recentRows(call)
  }
}

/** Conversations without those with merchants. */
const recentRows = (call: Call) =>
  conversationsOf(call)
    .filter(chat => (chat as Conversation).mer_id === undefined)
    .map(chat => conversationRecord(call.world, chat, call.user.uid))

/** Includes groups that the user has left, as long as they contain messages of the user. */
const groupRows = ({ world, user }: UserContext) =>
  [...world.groups.values()]
    .filter(({ members, messages }) => members.has(user.uid) || messages.some(({ uid }) => uid === user.uid))
    .map(group => ({ group, name: group.members.get(user.uid)?.group_remark || group.profile.group_name }))
    .sort((one, other) => compareNames(one.name, other.name))
    .map(({ group, name }) => ({
      ...groupRecord(world, group, user.uid),
      chat_type: 3, // a group
      display_name: name,
      first_char: getPinyinInitial(name),
      is_removed: group.members.has(user.uid) ? 0 : 1,
    }))

const getNames = (row: JsonObject): string[] =>
  [row, row.user, row.group]
    .flatMap(record => [
      record?.display_name,
      record?.nickname,
      record?.remark_name,
      record?.group_name,
      record?.group_remark,
    ])
    .filter(Boolean)

/**
 * Hides the conversation until a new message arrives. Deletes no messages. `id` is the group's if `chat_type` is 3,
 * otherwise the conversation's.
 */
routes.get<ConversationRemoval | null>('service/del_service/:id', ({ world, user, params, query, send }) => {
  const id = Number(params.id)
  const isGroup = Number(query.chat_type) === 3
  const chat = isGroup
    ? world.groups.get(id)
    : world.conversations.find(({ service_user_id }) => service_user_id === id)
  const reader = chat?.members.get(user.uid)
  if (!chat || !reader) return refuse('会话不存在')
  markRead(chat, user.uid)
  reader.deleted_log_id = getLastLogId(chat)
  send(user.uid, { type: 'chat_unread' })
  if (!isGroup) return reply('删除成功')
  const deletion = { group_id: id, deleted_last_log_id: reader.deleted_log_id }
  send(user.uid, { type: 'group_chat_list_delete', data: deletion })
  return reply('删除成功', deletion)
})

/** Merchant 0 with a `uuid`: private chat. Merchant 0 without: the platform's customer service. */
routes.get<MessagePage>('service/historyV2/:mer_id', call => {
  const { query, params } = call
  const isPrivate = !Number(params.mer_id) && Number(query.uuid) > 0
  return getHistoryPage(call, isPrivate ? getPrivateChat(call, query.uuid) : getServiceChat(call, params.mer_id))
})

routes.get<MessagePage>('service/mer_history/:mer_id', call =>
  getHistoryPage(call, getCustomerChat(call, call.query.uid, call.params.mer_id)),
)

function getHistoryPage({ world, user, query }: Call, chat: Conversation) {
  const { list, count } = pageFromEnd(chat.messages, query)
  return { list: list.map(message => messageRecord(world, chat, message, user.uid)), count }
}

routes.get<ChatPartner>('service/user_info/:uid', ({ world, user, params }) => {
  const person = world.people.get(Number(params.uid)) ?? refuse('用户不存在')
  const { user_desc, tags } = person
  return { ...personRecord(world, user.uid, person.uid)!, uuid: person.uid, user_desc, tags }
})

/** Refuses unknown merchants. */
routes.get('service/has_service/:mer_id', call => {
  findMerchant(call, call.params.mer_id)
})

// Customer service agents

routes.get<StaffAccount[]>('service/account/lst', ({ world, user }) =>
  [...world.merchants.values()]
    .filter(({ staff }) => staff.includes(user.uid))
    .map(merchant => ({ service_id: merchant.mer_id, account: user.nickname, merchant })),
)

/** Confirms a scanned QR login. No computer waits for it here, so the key isn't read. */
routes.post('service/login/:key', call => {
  if (!findMerchant(call, call.body.service_id).staff.includes(call.user.uid)) refuse('您不是该店铺的客服')
  return reply('登录成功')
})

/** A shop's own names for its customers. Keys contain the ids of both. */
const customerNames = worldState('customer marks', () => new Map<string, string>())
const getCustomerKey = ({ mer_id, uid }: JsonObject) => `${Number(mer_id)} ${Number(uid)}`

routes.get<CustomerRecord>('service/customer/info', call => {
  const { world, user, query } = call
  getCustomerChat(call, query.uid, query.mer_id) // refuses everybody but the shop's agents
  const { uid, phone } = world.people.get(Number(query.uid))!
  if (!world.serviceChat(uid, Number(query.mer_id)).messages.some(message => message.uid === uid))
    refuse('该用户还没有联系过店铺')
  return {
    user: { ...personRecord(world, user.uid, uid)!, phone, is_promoter: 0 },
    mark: customerNames.of(world).get(getCustomerKey(query)) ?? '',
  }
})

routes.post('service/customer/mark', call => {
  getCustomerChat(call, call.body.uid, call.body.mer_id) // refuses everybody but the shop's agents
  customerNames.of(call.world).set(getCustomerKey(call.body), toTrimmedText(call.body.mark))
  return reply('保存成功')
})

/** An inquiry to a single user. */
routes.post<PrivateInquiryReply>('service/supply/inquiry/create', call => {
  const { world, user, body } = call
  const chat = getPrivateChat(call, body.uuid)
  const { uuid, ...inquiry } = body
  if (!inquiry.market_category_code || !inquiry.market_product_code) refuse('请选择品类和型号')
  if (![1, 3, 5, 7, 30].includes(Number(inquiry.valid_days))) refuse('有效期有误')
  const message = sendInquiry(call, chat, Number(uuid), inquiry)
  return reply('发送成功', { message: messageRecord(world, chat, message, user.uid) })
})

// Quick replies

const quickRepliesOf = ({ world, user }: UserContext) =>
  world.quickReplies.filter(({ uid }) => uid === user.uid).sort((one, other) => other.sort - one.sort)

// The first list is for chats. The second one is for managing the replies, and includes those that are switched off
// (`status` 0).
routes.get<QuickReplyPage>('chat/quick-reply/list', call =>
  paged(
    quickRepliesOf(call).filter(({ status }) => status),
    call.query,
  ),
)
routes.get<QuickReplyPage>('chat/quick-reply/user/list', call => paged(quickRepliesOf(call), call.query))

function readQuickReply({ content, sort, status }: JsonObject) {
  if (!toTrimmedText(content)) refuse('请输入快捷消息')
  return { content: String(content).trim().slice(0, 500), sort: Number(sort ?? 100), status: Number(status ?? 1) }
}

const findQuickReply = (call: Call) =>
  quickRepliesOf(call).find(({ reply_id }) => reply_id === Number(call.params.id)) ?? refuse('快捷消息不存在')

routes.post('chat/quick-reply/create', ({ world, user, body }) => {
  const reply_id = Math.max(0, ...world.quickReplies.map(other => other.reply_id)) + 1
  world.quickReplies.push({ reply_id, uid: user.uid, ...readQuickReply(body) })
  return reply('保存成功', { reply_id })
})

routes.post('chat/quick-reply/update/:id', call => {
  Object.assign(findQuickReply(call), readQuickReply(call.body))
  return reply('保存成功')
})

routes.delete('chat/quick-reply/delete/:id', call => {
  const { quickReplies } = call.world
  quickReplies.splice(quickReplies.indexOf(findQuickReply(call)), 1)
  return reply('删除成功')
})
