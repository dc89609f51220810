/*
 * Receives the messages that members send to a group, and serves the paging, moderation and search
 * of what is stored in `group.messages`. A handler for one group first resolves it through
 * `findJoinedGroup` or `findManagedGroup`, and a search without a group covers the user's own
 * groups, so membership or role is settled before a message is read or removed. Stored messages
 * run from oldest to newest; lists that show the newest first reverse a filtered copy. Withdrawal
 * and deletion share two steps: they close the entries that belong to the messages, then remove
 * the messages.
 */
import type { MessagePage } from '@/api/chats'
import type { ChatSearch, FoundMessage, FoundMessages, ManagedMessagePage } from '@/api/groupMessages'
import { contactRecordsOf } from './contacts'
import { findManagedGroup, findJoinedGroup, getMuteReason } from './groups'
import { findMessageToWithdraw, isWithdrawal, validateMessage } from './messageRules'
import { createRoutes, paged, refuse, reply, toTrimmedText } from './routes'
import type { Call, JsonObject } from './routes'
import { sendMessage, sendListUpdate } from './sendMessage'
import { closeEntriesOfMessages, hasCardWithPriceQuotes } from './supply/cards'
import type { World } from './world'
import { findMessage, plainText, removeMessages, WITHDRAWN } from './world/chats'
import type { Message } from './world/chats'
import type { Group, Member } from './world/groups'
import {
  quotedMessageRecord,
  groupRecord,
  shortPersonRecord,
  canMentionAll,
  memberRecord,
  messageRecord,
} from './world/records'

export const routes = createRoutes()

// Values of `msn_type`
const TEXT = 1
const PICTURE = 3

// A withdrawal arrives in the same kind of frame as a new message. It is handled first and
// returns, so the mute, mention and quote checks below apply to new messages only.
routes.frame('group_chat', ({ world, user, data, send }) => {
  const { group, member } = findJoinedGroup({ world, user }, data)
  if (isWithdrawal(data)) {
    const { log_id } = findMessageToWithdraw(world, group, user.uid, data)
    // Refusing has to come before the first change, so that a message with quoted prices keeps
    // both its entries and its place in the chat.
    if (hasCardWithPriceQuotes(world, log_id)) refuse('该询价已有报价，不能撤回')
    const isWithdrawn = (message: Message) => message.log_id === log_id
    closeEntriesOfMessages({ world, send }, group, isWithdrawn)
    removeMessages(group, isWithdrawn, '引用的消息已撤回') // replies show this text instead of the quoted message
    // The chat shows the withdrawal as a message, whose text is the id of the withdrawn one.
    return sendMessage({ world, send }, 'group_chat', group, { uid: user.uid, msn: data.msn, msn_type: data.msn_type })
  }
  // The first check that returns a text wins, so a muted member sees the reason for the mute even
  // if the mention is wrong too.
  const error =
    getMuteReason(group, member) ?? getMentionError(group, member, data) ?? getQuoteError(world, group, data)
  if (error) return send(user.uid, { type: 'err_tip', data: { message: error, group_id: group.profile.group_id } })

  const { quote_log_id, at_all, at_user_ids } = data
  // Optional fields are spread in only when set, so a plain message has no quote or mention keys.
  // The `!` relies on `getQuoteError` having found the quoted message in this group just before.
  sendMessage({ world, send }, 'group_chat', group, {
    uid: user.uid,
    ...validateMessage(data),
    ...(quote_log_id && {
      quote_log_id: Number(quote_log_id),
      quote: quotedMessageRecord(world, group, findMessage(group, quote_log_id)!),
    }),
    ...(at_all && { at_all: true }),
    ...(at_user_ids?.length && { at_user_ids: at_user_ids.map(Number) }),
  })
})

function getMentionError(group: Group, member: Member, { at_all, at_user_ids, msn_type }: JsonObject) {
  // Checked even without `at_all`, because the handler later calls `map` on this value.
  if (at_user_ids !== undefined && !Array.isArray(at_user_ids)) return '@指定成员参数错误'
  if (!at_all) return
  if (at_all !== true) return '@所有人参数错误'
  if (at_user_ids?.length) return '@所有人不能与@指定成员同时使用'
  if (Number(msn_type) !== TEXT) return '仅文字消息支持@所有人'
  if (!canMentionAll(group, member)) return '您没有权限@所有人'
}

/**
 * Returns undefined when there is no quote or the quote is allowed. The checks after the lookup
 * only pick the text that explains why the message wasn't found.
 */
function getQuoteError(world: World, group: Group, { quote_log_id, msn_type }: JsonObject) {
  if (!quote_log_id) return
  if (![TEXT, PICTURE].includes(Number(msn_type))) return '引用回复仅支持文字或图片消息'
  const quotedMessage = findMessage(group, quote_log_id)
  if (quotedMessage) return quotedMessage.is_system ? '不能引用系统消息' : undefined
  // A withdrawn message is gone, but the message that replaced it carries the old id in `msn`. If
  // 57 was withdrawn, looking up 57 fails while a message of type `WITHDRAWN` with `msn` 57
  // exists.
  if (
    group.messages.some(({ msn, msn_type }) => Number(msn_type) === WITHDRAWN && Number(msn) === Number(quote_log_id))
  )
    return '引用消息已撤回'
  const isInOtherGroup = [...world.groups.values()].some(other => findMessage(other, quote_log_id))
  return isInOtherGroup ? '引用消息不属于当前群' : '引用消息不存在'
}

/** Page 1 contains the newest messages. Within a page, the oldest message comes first. */
export function pageFromEnd<Row>(rows: Row[], { page, limit }: JsonObject) {
  const size = Math.max(1, Number(limit) || 20)
  // With 45 rows and a limit of 20, page 1 is rows 25 to 44 and page 3 is rows 0 to 4. Page 4
  // gives an end of -15, which `slice` would count from the back, hence the check for a positive
  // end.
  const end = rows.length - (Math.max(1, Number(page) || 1) - 1) * size
  return { list: end > 0 ? rows.slice(Math.max(0, end - size), end) : [], count: rows.length }
}

/** The page with the message `around` in the middle. */
function pageAround<Row extends { log_id: number }>(rows: Row[], { around, limit }: JsonObject) {
  const index = rows.findIndex(({ log_id }) => log_id === Number(around))
  if (index < 0) refuse('消息已撤回或删除')
  // A limit of 20 gives up to 10 messages on either side, so 21 in all. Near the start the page is
  // shorter: index 3 gives rows 0 to 13.
  const halfPage = Math.ceil((Number(limit) || 20) / 2)
  return { list: rows.slice(Math.max(0, index - halfPage), index + halfPage + 1), count: rows.length }
}

routes.get<MessagePage>('chat/group/message/list', call => {
  const { world, user, query } = call
  const { group } = findJoinedGroup(call, query)
  // With `user_id`, paging and `count` cover that member's messages only, and an `around` message
  // from someone else is refused as not found.
  const messages = query.user_id ? group.messages.filter(({ uid }) => uid === Number(query.user_id)) : group.messages
  const { list, count } = query.around ? pageAround(messages, query) : pageFromEnd(messages, query)
  return { list: list.map(message => messageRecord(world, group, message, user.uid)), count }
})

// Moderation

routes.get<ManagedMessagePage>('chat/group/message/manage/list', call => {
  const { world, user, query } = call
  const { group } = findManagedGroup(call, query)
  const keyword = (query.keyword ?? '').toLowerCase()
  const getNames = (uid: number) => `${group.members.get(uid)?.nickname} ${world.people.get(uid)?.nickname}`
  // `filter` makes a new array, so reversing it leaves the stored order of the chat alone.
  const messages = group.messages
    .filter(message => `${plainText(message)} ${getNames(message.uid)}`.toLowerCase().includes(keyword))
    .reverse()
  return paged(messages, query, message => ({
    ...messageRecord(world, group, message, user.uid),
    can_delete: Number(message.msn_type) !== WITHDRAWN,
  }))
})

const MAX_IDS_PER_FRAME = 1000

/** Removes deleted messages from open chats, and updates the members' lists of conversations. */
function sendDeletion(call: Call, group: Group, ids: number[]) {
  // 2,500 ids go out as three frames of 1,000, 1,000 and 500 to each member. The list update
  // follows once, after the last frame.
  for (let from = 0; from < ids.length; from += MAX_IDS_PER_FRAME) {
    const data = { group_id: group.profile.group_id, deleted_log_ids: ids.slice(from, from + MAX_IDS_PER_FRAME) }
    for (const uid of group.members.keys()) call.send(uid, { type: 'group_message_delete', data })
  }
  if (ids.length) sendListUpdate(call, group)
}

/**
 * Both delete routes end here and differ only in `shouldDelete`. The role check refuses before
 * anything changes, and the ids that `removeMessages` returns go to the open chats as well as into
 * the reply.
 */
function deleteMessages(call: Call, shouldDelete: (message: Message) => boolean) {
  const { group } = findManagedGroup(call, call.body)
  closeEntriesOfMessages(call, group, shouldDelete)
  const deleted_log_ids = removeMessages(group, shouldDelete, '引用的消息已删除')
  sendDeletion(call, group, deleted_log_ids)
  return reply('删除成功', { deleted_log_ids })
}

/**
 * Ids become numbers because a Set doesn't treat "12" and 12 as equal. Anything but an array
 * selects nothing.
 */
const readLogIds = ({ log_ids }: JsonObject) => new Set<number>(Array.isArray(log_ids) ? log_ids.map(Number) : [])

/** Deletes the selected messages of one member, or all of them. */
routes.post('chat/group/message/delete', call => {
  const { user_id, select_all } = call.body
  const selectedIds = readLogIds(call.body)
  // The sender has to match even with `select_all`, so listed ids of other members' messages are
  // skipped. A missing `user_id` becomes NaN, which equals no uid, and nothing is deleted.
  return deleteMessages(
    call,
    ({ uid, log_id }) => uid === Number(user_id) && (Number(select_all) === 1 || selectedIds.has(log_id)),
  )
})

routes.post<{ deleted_log_ids: number[] }>('chat/group/message/batch-delete', call => {
  const selectedIds = readLogIds(call.body)
  return deleteMessages(call, ({ log_id }) => selectedIds.has(log_id))
})

// Search

const groupsOf = ({ world, user }: Call) => [...world.groups.values()].filter(({ members }) => members.has(user.uid))

/** Newest first. `keyword` is in lower case. */
function searchMessages(group: Group, keyword: string) {
  return group.messages
    .filter(
      message =>
        !message.is_system && Number(message.msn_type) === TEXT && plainText(message).toLowerCase().includes(keyword),
    )
    .reverse()
}

function foundMessageRecord({ world, user }: Call, group: Group, message: Message): FoundMessage {
  const sender = shortPersonRecord(world, user.uid, message.uid)
  return {
    ...messageRecord(world, group, message, user.uid),
    plain_text: plainText(message),
    create_time: message.send_time,
    sender_avatar: sender?.avatar,
    sender_nickname: sender?.nickname,
  }
}

routes.get<ChatSearch>('chat/group/search', call => {
  const { world, user, query } = call
  const keyword = query.keyword?.trim().toLowerCase()
  if (!keyword) return { groups: [], members: [], messages: [], contacts: [] }
  // Applies to each of the four lists separately, not to their total.
  const limit = Number(query.limit) || 50
  const matches = (...texts: string[]) => texts.some(text => text.toLowerCase().includes(keyword))
  const groups = groupsOf(call)
  const getName = (uid: number) => world.people.get(uid)?.nickname ?? ''

  // Someone who shares two groups with the user can appear twice under `members`, once per group.
  // Messages are gathered by group: 12 matches in one chat give a single row with a `match_count`
  // of 12.
  return {
    groups: groups
      .filter(({ profile, members }) =>
        matches(
          profile.group_name,
          profile.group_number,
          members.get(user.uid)!.group_remark,
          ...profile.tags.map(({ tag_name }) => tag_name),
        ),
      )
      .slice(0, limit)
      .map(group => groupRecord(world, group, user.uid)),
    members: groups
      .flatMap(group => [...group.members.values()].map(member => ({ group, member })))
      .filter(({ member }) => member.uid !== user.uid && matches(getName(member.uid), member.nickname))
      .slice(0, limit)
      .map(({ group, member }) => ({ ...memberRecord(world, group, user.uid, member), group: group.profile })),
    messages: groups
      .map(group => ({ group, found: searchMessages(group, keyword) }))
      .filter(({ found }) => found.length)
      .slice(0, limit)
      .map(({ group, found }) => {
        const { group_id, group_name, group_avatar_members } = groupRecord(world, group, user.uid)
        return {
          group_id,
          group_name,
          group_avatar_members,
          match_count: found.length,
          latest: foundMessageRecord(call, group, found[0]!),
        }
      }),
    contacts: contactRecordsOf(call)
      .filter(({ nickname, remark_name, tags }) =>
        matches(nickname, remark_name, ...tags.map(({ tag_name }) => tag_name)),
      )
      .slice(0, limit),
  }
})

routes.get<FoundMessages>('chat/group/search/messages', call => {
  const keyword = toTrimmedText(call.query.keyword).toLowerCase()
  // Results are newest first within a group, but the groups follow one another and aren't merged
  // by time.
  const foundMessages = (call.query.group_id ? [findJoinedGroup(call, call.query).group] : groupsOf(call)).flatMap(
    group => searchMessages(group, keyword).map(message => ({ group, message })),
  )
  // `count` is the full number of matches: 350 matches give 200 records and a count of 350.
  return {
    list: foundMessages.slice(0, 200).map(({ group, message }) => foundMessageRecord(call, group, message)),
    count: foundMessages.length,
  }
})

/** Sends a report to the platform's moderators. */
routes.post('chat/report', ({ body, log, user }) => {
  // Refused before logging, so a report without a reason leaves no entry.
  if (!toTrimmedText(body.reason)) refuse('请选择投诉原因')
  log(`${user.nickname} reports ${body.report_type} ${body.target_id}: ${body.reason}`)
  return reply('投诉已提交')
})
