/*
 * Keeps the user's unread counts and the list of notices about interactions. Other modules add
 * notices with `addNotice`; the routes here count, list, mark and delete them. Unread chat
 * messages, follows and supply quotes have their own stores in the world, and are read or reset
 * here along with the notices. Each route works only on what belongs to the requesting user.
 */
import type { InteractionNotice, QuoteCount } from '@/api/notices'
import type { NoticeCountData } from '@/session/store'
import { createRoutes, paged, refuse, reply } from './routes'
import type { UserContext } from './routes'
import { sendListUpdate } from './sendMessage'
import type { World } from './world'
import { markRead, countUnread } from './world/chats'
import type { Chat } from './world/chats'
import { noticeTypes } from './world/notices'
import type { Notice } from './world/notices'
import { personRecord } from './world/records'
import { formatTime } from './world/time'

export const routes = createRoutes()

/**
 * `filter` makes a new array, so sorting leaves the stored order alone. The notices in it are
 * still the stored objects, which is why the routes below can change them or find them again in
 * `world.notices`.
 */
const noticesOf = ({ world, user }: UserContext) =>
  world.notices.filter(({ uid }) => uid === user.uid).sort((one, other) => other.created_at - one.created_at)

const noticeRecord = ({ world, user }: UserContext, notice: Notice): InteractionNotice => ({
  ...notice,
  status: notice.is_read,
  create_time: formatTime(notice.created_at),
  reply: personRecord(world, user.uid, notice.reply_uid),
})

/** Adds a notice about an interaction, or about the user's own comment. */
export function addNotice(world: World, notice: Omit<Notice, 'id' | 'is_like' | 'is_read' | 'created_at'>) {
  // The 0 covers an empty list, for which `Math.max` would return -Infinity: the first notice gets
  // id 1. With ids 4 and 9, the next is 10.
  const id = Math.max(0, ...world.notices.map(notice => notice.id)) + 1
  world.notices.push({
    ...notice,
    id,
    is_like: 0,
    is_read: notice.notice_type === noticeTypes.ownComment ? 1 : 0,
    created_at: world.now(),
  })
}

/** The app requests this every two seconds. */
routes.get<NoticeCountData>('user/notice/count', call => {
  const { world, user } = call
  const countUnreadIn = (chats: Chat[]) =>
    chats.filter(({ members }) => members.has(user.uid)).reduce((count, chat) => count + countUnread(chat, user.uid), 0)
  const merchantChats = world.conversations.filter(({ mer_id }) => mer_id !== undefined)
  const privateChats = world.conversations.filter(({ mer_id }) => mer_id === undefined)
  const socket_count_user = countUnreadIn([...world.groups.values(), ...privateChats])
  const socket_count_mer = countUnreadIn(merchantChats)
  // A user's own comments are listed as notices but not announced. As the list is sorted, the
  // first remaining notice is the newest.
  const receivedNotices = noticesOf(call).filter(({ notice_type }) => notice_type !== noticeTypes.ownComment)
  return {
    socket_count: socket_count_user + socket_count_mer,
    socket_count_user,
    socket_count_mer,
    socket_count_sys: 0,
    interactive: {
      count: receivedNotices.filter(({ is_read }) => !is_read).length,
      last_msg: receivedNotices[0] && noticeRecord(call, receivedNotices[0]),
    },
    supply_quote: world.quoteNotices.get(user.uid) ?? { unread_count: 0, version: 0 },
  }
})

routes.get<{ list: InteractionNotice[]; count: number }>('user/notice/lst', call => {
  // Empty parts have to go before the conversion, because `Number('')` is 0 and would count as a
  // type: `1,,3` becomes 1 and 3. Without any type, all notices are listed.
  const types = call.query.type?.split(',').filter(Boolean).map(Number) ?? []
  return paged(
    noticesOf(call).filter(({ notice_type }) => !types.length || types.includes(notice_type)),
    call.query,
    notice => noticeRecord(call, notice),
  )
})

/**
 * `action` 1: everything, 2: interactions, 5: a private or merchant chat, 6: a group. The app always sends 0 as `id`.
 */
routes.post('user/notice/read/:id', call => {
  const { world, user, body, send } = call
  const action = Number(body.action)
  // Functions, so that only the requested lookup runs. Otherwise the refusal for an unknown group
  // would hit the other actions as well.
  const getChatsByAction: Record<number, () => Chat[]> = {
    1: () => [...world.groups.values(), ...world.conversations],
    5: () => world.conversations.filter(({ service_user_id }) => service_user_id === Number(body.service_user_id)),
    6: () => [world.groups.get(Number(body.group_id)) ?? refuse('群聊不存在或已解散')],
  }
  // Action 2 has no entry here and so leaves the chats alone.
  for (const chat of getChatsByAction[action]?.() ?? []) {
    // Chats with nothing unread need no update, which matters for action 1, as it goes through all
    // chats.
    if (!countUnread(chat, user.uid)) continue
    markRead(chat, user.uid)
    sendListUpdate(call, chat, [user.uid]) // updates the user's other devices
  }
  if (action <= 2) for (const notice of noticesOf(call)) notice.is_read = 1
  if (action === 1) for (const follow of world.follows) if (follow.followed_id === user.uid) follow.is_read = 1
  send(user.uid, { type: 'chat_unread' })
  return reply('已读')
})

routes.delete('user/notice/delete/:id', call => {
  const { notices } = call.world
  // Searches only the user's own notices, so others' can't be deleted by id.
  const notice = noticesOf(call).find(({ id }) => id === Number(call.params.id)) ?? refuse('消息不存在')
  notices.splice(notices.indexOf(notice), 1)
  return reply('删除成功')
})

routes.post<{ snapshot: QuoteCount }>('user/notice/supply-quote/read', ({ world, user }) => {
  const notice = world.quoteNotices.get(user.uid)
  // The version rises only if something was unread: 3 unread at version 7 become 0 at version 8,
  // and a repeated request returns version 8 again. The stored object is changed in place, so the
  // next count shows the same.
  if (notice?.unread_count) Object.assign(notice, { unread_count: 0, version: notice.version + 1 })
  return { snapshot: notice ?? { unread_count: 0, version: 0 } }
})
